#include <algorithm>
#include <vector>

#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/BoardSpace.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

// What is hit goes, or turns into what is left of it. Whatever its blast reaches has records of its own.
void Actions::targetDestroy(ActionBase& action) {
  const ActionData& record = action.record;
  action.showScore(action.to(), record.color);
  const auto view = action.field().getByData(record.target);
  if (!view) return;
  view->waitForHit(action.effects().secondsUntilWave(action.to()));
  const double seconds = action.duration();
  if (record.nextType != ObjectType::NONE) {
    action.field().transform(view, record.nextType, record.color, seconds);
    action.after(seconds);
  } else {
    view->hide(seconds);
    action.after(seconds, [view] { view->removeFromParent(true); });
  }
}

void Actions::massDestroy(ActionBase& action) {
  const double seconds = action.duration();
  action.after(seconds);
  for (const FieldCoord cell : action.record.ptTargets())
    if (const auto drop = action.dropAt(cell)) {
      drop->hide(seconds);
      action.after(seconds, [drop] { drop->removeFromParent(true); });
    }
}

void Actions::stripeDestroy(ActionBase& action) {
  action.playSoundSoon(SoundNames::ACTIVATE_STRIPED);
  action.effects().stripeSplash(action.to(), action.record.type == ObjectType::VERTICAL, action.record.color);
  targetDestroy(action);
}

void Actions::radiusDestroy(ActionBase& action) {
  const bool isBig = action.record.type == ObjectType::CHARGED_BIG_BOMB;
  action.playSoundSoon(SoundNames::ACTIVATE_T_L_BOMB);
  action.views().blow(action.to(), isBig ? 2 : 1);
  targetDestroy(action);
}

void Actions::colorBombDestroy(ActionBase& action) {
  action.effects().show(BoardEffect::COLOR_BOMB_DESTROY, action.to());
  for (const FieldObjectData& target : action.record.targets()) {
    const FieldCoord cell{target.x, target.y};
    action.effects().show(BoardEffect::MUSICAL_EXPLOSION, cell);
    action.effects().lightningStrike(cell, action.to());
  }
  targetDestroy(action);
}

void Actions::paintDestroy(ActionBase& action) {
  action.effects().show(BoardEffect::PAINT_DESTROY, action.to());
  for (const FieldObjectData& target : action.targetsByDistance())
    action.effects().show(BoardEffect::PAINT_TRANSFORM_ITEM, {target.x, target.y});
  targetDestroy(action);
}

// Its bubble bursts, and with the next step the fire-fly takes off.
void Actions::fireFlyDestroy(ActionBase& action) {
  ParticleFactory::start(ParticleKind::BUBBLES_SPAWN, action.effects().layer(), centerOf(action.to()));
  targetDestroy(action);
}

}  // namespace ravelo
