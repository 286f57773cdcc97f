#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/effects/FireFly.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

// One leg of its way; the legs of a flight are equally long.
void Actions::fireFlyMove(ActionBase& action) {
  const ActionData& record = action.record;
  const ItemColor color = record.color != ItemColor::NONE ? record.color : action.field().getRandomColor();
  const auto fly = action.effects().fireFly({record.id, action.from(), record.type, color, record.dust});
  const Point target = centerOf(action.to()), place{fly->x(), fly->y()};
  const double seconds = action.duration();
  fly->setTargetFly(target);
  fly->flyTo(record.step > 1 ? place + (target - place) * (1.0 / record.step) : target, seconds);
  action.after(seconds);
}

// It goes off where it arrives. What that destroys has records of its own.
void Actions::fireFlyDive(ActionBase& action) {
  const ActionData& record = action.record;
  BoardEffects& effects = action.effects();
  const FieldCoord cell = action.to();
  const auto drop = action.dropAt(cell);
  action.showScore(cell, drop ? drop->color() : ItemColor::NONE);
  effects.removeFireFly(record.id);
  action.after(action.duration());

  if (ItemType::isStriped(record.type)) {
    effects.stripeSplash(cell, record.type == ObjectType::VERTICAL, record.color);
    action.playSound(SoundNames::ACTIVATE_STRIPED, 15);
  } else if (record.type == ObjectType::BOMB) {
    action.views().blow(cell, 1);
    action.playSound(SoundNames::ACTIVATE_T_L_BOMB, 15);
  } else {
    action.playSoundSoon(SoundNames::DESTROY_ELEMENT, 15);
  }
}

}  // namespace ravelo
