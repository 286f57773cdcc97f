#include "board/effects/FlyPaintEffect.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "base/MathUtils.h"
#include "board/effects/ParticleFactory.h"
#include "board/effects/Pictures.h"
#include "board/view/ColorsView.h"
#include "engine/core/Framework.h"
#include "platform/particles/ParticleSystem.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

using std::numbers::pi;

constexpr double BODY_SIZE = 48, VECTOR_SIZE = 320;

// Somewhere round a point: the way begins and ends in a direction of its own.
Point aside(Point point, double distance) {
  const double angle = 2 * pi * MathUtils::random();
  return point + Point{std::cos(angle), std::sin(angle)} * distance;
}

}  // namespace

void FlyPaintEffect::show(Container& layer, const Way& way, ItemColor color, std::function<void()> onEnd) {
  const auto star = std::make_shared<FlyPaintEffect>();
  star->initialize(layer, way.start, color);
  const Point control1 = aside(way.start, VECTOR_SIZE * way.sweep),
              control2 = aside(way.end, VECTOR_SIZE * way.sweep);
  frames()
      .tween(*star, way.seconds)
      ->onUpdate([&star = *star, way, control1, control2](double progress) {
        star.moveTo({bezier(way.start.x, control1.x, control2.x, way.end.x, progress),
                     bezier(way.start.y, control1.y, control2.y, way.end.y, progress)});
        star.setScale(std::min(0.4 + 3 * progress, 1.0));  // it comes out of the paint
      })
      .ownedBy(*star)
      .onComplete([&star = *star, onEnd = std::move(onEnd)] {
        star.removeFromParent(true);
        if (onEnd) onEnd();
      });
}

void FlyPaintEffect::initialize(Container& layer, Point start, ItemColor color) {
  for (auto& tail : _tails)
    tail = ParticleFactory::start(ParticleKind::STAR_SPAKS, layer, start);
  if (_tails[0]) _tails[0]->setColor(WHITE);
  if (_tails[1]) _tails[1]->setColor(ColorsView::getDarkColor(color));

  layer.addChild(std::static_pointer_cast<FlyPaintEffect>(shared_from_this()));
  setTouchable(false);
  setPosition(start.x, start.y);
  const auto white = Pictures::put(*this, "simple_star_12"), colored = Pictures::put(*this, "simple_star_4");
  colored->setColor(ColorsView::getColor(color));
  for (const auto& [picture, turn] : {std::pair(white, 2 * pi), {colored, -2 * pi}}) {
    picture->setWidth(BODY_SIZE);
    picture->setHeight(BODY_SIZE);
    frames().tween(*picture, 1)->from(Property::ROTATION, 0, turn).repeat(0).ownedBy(*picture);
  }
}

void FlyPaintEffect::moveTo(Point place) {
  setPosition(place.x, place.y);
  for (const auto& tail : _tails)
    if (tail) tail->setEmitter(place.x, place.y);
}

void FlyPaintEffect::dispose() {
  for (auto& tail : _tails)
    if (const auto last = std::exchange(tail, nullptr)) last->stop();
  Container::dispose();
}

}  // namespace ravelo
