#include <algorithm>
#include <memory>

#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/effects/AnimationParser.h"
#include "board/view/ColorsView.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "match3/board/FieldModel.h"
#include "match3/mixes/MixMaker.h"
#include "match3/turn/Match3Logic.h"
#include "platform/clips/Clip.h"
#include "platform/time/Tween.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double PAINT_SPLASH_TIME = 0.5, PAINT_STRENGTH = 0.6;

using TargetAction = void (*)(const ActionBase& action, const FieldObjectData& target);

// The master of the two drops leads the mix, and all its effects come from the master's cell (toX, toY).
ItemColor colorOf(const ActionBase& action) {
  for (const FieldCoord cell : {action.to(), action.from()})
    if (const auto drop = action.dropAt(cell))
      if (drop->color() != ItemColor::NONE) return drop->color();
  return action.field().getRandomColor();
}

// Of the two drops, only what the mix leaves stays.
void removePair(const ActionBase& action) {
  const DropMix& mix = traits(action.record.mix);
  FieldView& field = action.field();
  const FieldCoord master = action.to(), slave = action.from();
  const auto drop = action.dropAt(master);
  if (drop && mix.nextType != ObjectType::NONE)
    field.transformItem(drop, mix.nextType, drop->color());
  else
    field.removeDropFromCell(master.x, master.y);
  if (mix.removeSlave) field.removeDropFromCell(slave.x, slave.y);
}

void slideTogether(ActionBase& action, ActionBase::Callback then) {
  const double seconds = action.duration();
  const auto master = action.dropAt(action.to()), slave = action.dropAt(action.from());
  if (!master || !slave) {
    action.field().tellMissing(master ? action.from() : action.to());
  } else {
    action.tween(*slave, seconds)
        ->to(Property::X, master->x())
        .to(Property::Y, master->y())
        .to(Property::ALPHA, 0.3);
  }
  action.after(seconds, std::move(then));
}

// A blast that plays on while the next steps destroy what it hits.
template <class Effects>
void blast(ActionBase& action, std::string_view sound, Effects showEffects) {
  slideTogether(action, [&action, sound, showEffects] {
    showEffects();
    action.playSound(sound);
    action.showScore(action.to(), colorOf(action));
    removePair(action);
  });
}

// A drop becomes the special that the mix makes of it, and hops until it goes off.
void turnInto(const ActionBase& action, const FieldObjectData& target) {
  if (const auto drop = action.dropAt({target.x, target.y}))
    action.field().transformItem(drop, target.type, target.color)->charge();
}

}  // namespace

void Actions::mix(ActionBase& action) {
  blast(action, SoundNames::ACTIVATE_SPECIAL_COMBO, [] {});
}

void Actions::stripeCrossMix(ActionBase& action) {
  blast(action, SoundNames::ACTIVATE_SPECIAL_COMBO, [&action] {
    action.views().shake(3);
    for (const bool isVertical : {false, true})
      action.effects().stripeSplash(action.to(), isVertical, action.record.color);
  });
}

void Actions::tripleStripeCrossMix(ActionBase& action) {
  blast(action, SoundNames::ACTIVATE_SPECIAL_COMBO, [&action] {
    const FieldCoord middle = action.to();
    action.views().shake(5);
    for (const bool isVertical : {true, false})
      for (const int shift : {-1, 0, 1}) {
        const FieldCoord cell =
            isVertical ? FieldCoord{middle.x + shift, middle.y} : FieldCoord{middle.x, middle.y + shift};
        if (action.level().field().isOnBoard(cell.x, cell.y))
          action.effects().stripeSplash(cell, isVertical, action.record.color);
      }
  });
}

void Actions::radiusMix(ActionBase& action) {
  blast(action, SoundNames::ACTIVATE_SPECIAL_COMBO, [&action] { action.views().blow(action.to(), 2); });
}

// Two that clear the whole board.
void Actions::superBombMix(ActionBase& action) {
  blast(action, SoundNames::ACTIVATE_TWO_COLOR_BOMB, [&action] {
    constexpr double RADIUS = 10;
    BoardEffects& effects = action.effects();
    const FieldCoord cell = action.to();
    action.views().shake(6);
    effects.radiusBlowWave(cell, RADIUS);
    effects.show(BoardEffect::COLOR_BOMB_ACTIVATE, cell,
                 {.onEnd = [&effects, cell] { effects.show(BoardEffect::COLOR_BOMB_DESTROY, cell); }});
  });
}

namespace {

// Goes round at the master's cell until the action is over.
std::shared_ptr<Clip> pulse(ActionBase& action, const AnimationData& frames) {
  const auto clip = AnimationParser::get(frames, action.effects().layer(), centerOf(action.to()));
  action.atEnd([clip] { clip->removeFromParent(true); });
  return clip;
}

void reachFor(ActionBase& action, const FieldObjectData& target, TargetAction onReached) {
  const FieldCoord cell{target.x, target.y};
  const auto reached = [&action, &target, cell, onReached] {
    action.effects().show(BoardEffect::MUSICAL_EXPLOSION, cell);
    onReached(action, target);
  };
  action.effects().lightingLine(cell, action.to(), action.alive(reached), action.waitFor());
}

// The colour bomb gathers, reaches for one drop after another, and goes off when it has let go of the last.
void reachForTargets(ActionBase& action, double interval, TargetAction onReached) {
  const auto reachOut = [&action, interval, onReached] {
    if (!action.record.targets().empty()) pulse(action, {.name = "color_bomb_cycle", .framesPerSecond = 25});
    double start = 0;
    for (const FieldObjectData& target : action.record.targets()) {
      action.after(start, [&action, &target, onReached] { reachFor(action, target, onReached); });
      start += interval;
    }
  };
  action.effects().show(BoardEffect::COLOR_BOMB_ACTIVATE, action.to(), {.onEnd = action.waitFor(reachOut)});
  action.playSound(SoundNames::ACTIVATE_SPECIAL_COMBO);
  action.whenDone([&action] {
    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::DESTROY_COLOR_BOMB);
    action.effects().show(BoardEffect::COLOR_BOMB_DESTROY, action.to());
    action.views().shake(4);
  });
}

// It hops until the bomb goes off, unless something holds it.
void catchDrop(const ActionBase& action, const FieldObjectData& target) {
  const auto isUnder = [&](ObjectType blocker) {
    return action.field().hasBlockerAt(target.x, target.y, blocker);
  };
  const auto drop = action.dropAt({target.x, target.y});
  if (drop && !isUnder(ObjectType::ANTI_MOVE) && !isUnder(ObjectType::VINE_2)) drop->charge();
  action.playSoundSoon(SoundNames::DESTROY_ELEMENT, 15);
}

}  // namespace

// A colour bomb and a plain drop: all drops of that colour are caught.
void Actions::colorBombMix(ActionBase& action) {
  const ItemColor color = colorOf(action);
  action.field().removeDropFromCell(action.to().x, action.to().y);
  reachForTargets(action, 0.1, catchDrop);
  action.whenDone([&action, color] { action.showScore(action.to(), color); });
}

// A colour bomb and another special: the drops become specials of its kind.
void Actions::massTransformMix(ActionBase& action) {
  slideTogether(action, [&action] {
    action.field().removeDropFromCell(action.to().x, action.to().y);
    reachForTargets(action, 0.2, turnInto);
    action.whenDone([&action] { removePair(action); });
  });
}

namespace {

// The k-th star sets out so many seconds after the paint has opened, faster and faster.
double launchTime(int k) {
  constexpr double SLOT = 0.4, PER_SECOND = 0.2, MAX = 2;
  const double time = SLOT * k;
  return time / (1 + std::min(time * PER_SECOND, MAX));
}

struct Painting {
  double flightSeconds, sweep;
  TargetAction land;
};

void launchStar(ActionBase& action, const FieldObjectData& target, const Painting& painting) {
  const FieldCoord cell{target.x, target.y};
  const auto land = [&action, target, cell, painting] {
    painting.land(action, target);
    action.effects().show(BoardEffect::PAINT_TRANSFORM_ITEM, cell,
                          {.color = ColorsView::breathOf(target.color, PAINT_STRENGTH)});
    action.after(PAINT_SPLASH_TIME);
  };
  action.effects().flyPaint(action.to(), cell, action.record.color, painting.flightSeconds, painting.sweep,
                            action.waitFor(land));
}

// The paint opens and sends a star to every drop that it colours, the nearest first.
void paintTargets(ActionBase& action, const Painting& painting) {
  const auto open = [&action, painting] {
    removePair(action);
    const auto targets = action.targetsByDistance();
    if (targets.empty()) return action.effects().show(BoardEffect::PAINT_DESTROY, action.to());
    const auto idle = pulse(action, {.name = "ColorBombGenerator_idle", .framesPerSecond = 30});
    action.playSoundUntilEnd(SoundNames::COLORING_BOMB_FLY, SoundManager::ENDLESS);

    int launched = 0;
    for (const FieldObjectData& target : targets)
      action.after(launchTime(++launched),
                   [&action, target, painting] { launchStar(action, target, painting); });
    action.after(launchTime(++launched), [&action, idle] {
      idle->removeFromParent(true);
      action.effects().show(BoardEffect::PAINT_DESTROY, action.to());
    });
  };
  action.effects().show(BoardEffect::PAINT_ACTIVATE, action.to(), {.onEnd = action.waitFor(open)});
  action.playSound(SoundNames::ACTIVATE_COLORING_BOMB);
}

void repaint(const ActionBase& action, const FieldObjectData& target) {
  if (const auto drop = action.dropAt({target.x, target.y})) drop->setColor(target.color);
}

}  // namespace

// A paint and a plain drop.
void Actions::paintMix(ActionBase& action) {
  action.field().removeDropFromCell(action.to().x, action.to().y);
  paintTargets(action, {1, 0.6, repaint});
}

// A paint and another special: plain drops become specials of its kind.
void Actions::transformAndPaintMix(ActionBase& action) {
  slideTogether(action, [&action] { paintTargets(action, {2, 1, turnInto}); });
}

void Actions::fullPaintMix(ActionBase& action) {
  slideTogether(action, [&action] { paintTargets(action, {1, 0.3, repaint}); });
}

}  // namespace ravelo
