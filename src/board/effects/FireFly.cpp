#include "board/effects/FireFly.h"

#include <cmath>
#include <numbers>

#include "base/MathUtils.h"
#include "board/effects/BoardEffects.h"
#include "board/effects/ParticleFactory.h"
#include "board/effects/Pictures.h"
#include "board/view/ColorsView.h"
#include "engine/core/Framework.h"
#include "platform/particles/ParticleSystem.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

using std::numbers::pi;

constexpr double PX_SHIFT = 30;  // from the fire-fly back to its trail
constexpr double WOBBLE = pi / 18, WOBBLE_TIME = 0.8;
constexpr double MARK_SCALE = 0.5, MARK_TURN_TIME = 3.6;

std::string textureNameOf(const FireFlyLook& look) {
  const bool isStripe = ItemType::isStriped(look.type);
  const std::string_view load = isStripe ? "horizontal" : look.type == ObjectType::BOMB ? "bomb" : "default";
  return std::string("fly_").append(load) + "_" + ColorsView::getLetter(look.color) + "_idle";
}

}  // namespace

std::shared_ptr<FireFly> FireFly::create(Container& layer, const FireFlyLook& look) {
  const auto fly = std::make_shared<FireFly>();
  fly->initialize(layer, look);
  return fly;
}

void FireFly::initialize(Container& layer, const FireFlyLook& look) {
  const Point place = centerOf(look.from);
  setPosition(place.x, place.y);
  setTouchable(false);
  _trail = ParticleFactory::start(ParticleKind::BUBBLES, layer, place);

  const auto body = addChild(std::make_shared<Container>());
  Pictures::put(*body, textureNameOf(look));
  if (look.dust) Pictures::put(*body, "dust_bubble");
  layer.addChild(std::static_pointer_cast<FireFly>(shared_from_this()));

  FrameClock& clock = frames();
  clock.tween(*body, WOBBLE_TIME)->from(Property::ROTATION, -WOBBLE, WOBBLE).repeat(0, true).ownedBy(*body);

  _soundChannel = std::to_string(look.id) + "_parallel";
  clock.delayCall(SoundNames::SOUND_DELAY * MathUtils::random(), alive([this] {
                    if (!parent()) return;
                    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::ACTIVATE_FIREFLY,
                                       {.instance = _soundChannel, .restart = false});
                  }));
}

void FireFly::setTargetFly(Point target) {
  if (!_mark && parent()) {
    const auto mark = Pictures::put(*parent(), "fly_target_mark");
    mark->setScale(MARK_SCALE);
    frames().tween(*mark, MARK_TURN_TIME)->from(Property::ROTATION, 0, -2 * pi).repeat(0).ownedBy(*mark);
    _mark = mark;
  }
  if (_mark) _mark->setPosition(target.x, target.y);
}

void FireFly::flyTo(Point target, double seconds) {
  const double heading = std::atan2(target.y - y(), target.x - x());
  const Point tail = Point{std::cos(heading), std::sin(heading)} * -PX_SHIFT;
  frames()
      .tween(*this, seconds)
      ->to(Property::X, target.x)
      .to(Property::Y, target.y)
      .onUpdate([this, tail](double) {
        if (_trail) _trail->setEmitter(x() + tail.x, y() + tail.y);
      })
      .ownedBy(*this);
}

void FireFly::stop() {
  if (_trail) _trail->stop();
  if (_mark) _mark->removeFromParent(true);
  _trail.reset();
  _mark.reset();
  SoundManager::stop(SoundManager::COLLECTION_SOUNDS, SoundNames::ACTIVATE_FIREFLY, _soundChannel);
  frames().removeTweens(*this);
  removeFromParent();
}

void FireFly::dispose() {
  stop();
  Container::dispose();
}

}  // namespace ravelo
