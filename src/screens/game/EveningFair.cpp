#include "screens/game/EveningFair.h"

#include <cmath>
#include <numbers>

#include "base/MathUtils.h"
#include "board/effects/Pictures.h"
#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/time/FrameClock.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

namespace {

using std::numbers::pi;

// The cabins hang upright from the ring.
void turnWheel(Container& wheel, Node& ring) {
  constexpr int CABINS = 8;
  constexpr double RADIUS = 106, TURN_SECONDS = 90;
  for (int i = 0; i < CABINS; ++i)
    Pictures::put(wheel, "fair_cabin")->setPivot(12, 2);
  frames()
      .tween(wheel, TURN_SECONDS)
      ->onUpdate([&wheel, &ring](double progress) {
        ring.setRotation(2 * pi * progress);
        for (int i = 0; i < CABINS; ++i) {
          const double angle = 2 * pi * (progress + double(i) / CABINS);
          wheel.childAt(1 + i)->setPosition(RADIUS * std::cos(angle), RADIUS * std::sin(angle));
        }
      })
      .repeat(0)
      .ownedBy(wheel);
}

void wave(Node& flag) {
  constexpr double SECONDS = 0.9;
  frames()
      .tween(flag, SECONDS + 0.3 * MathUtils::random(), Ease::IN_OUT)
      ->to(Property::SCALE_X, 0.7 * flag.scaleX())
      .to(Property::ROTATION, 0.12)
      .repeat(0, true)
      .ownedBy(flag);
}

void tint(const Container& place, Color light) {
  for (const auto& part : place.children()) {
    if (const auto picture = std::dynamic_pointer_cast<Image>(part)) picture->setColor(light);
    if (const auto group = std::dynamic_pointer_cast<Container>(part)) tint(*group, light);
  }
}

// One after the other, from left to right, each with a rest of its own until the light comes round again.
void glow(Container& bulbs) {
  constexpr double ROUND = 6, FADED = 0.1;
  const auto count = static_cast<double>(bulbs.childCount());
  frames()
      .tween(bulbs, ROUND)
      ->onUpdate([&bulbs, count](double progress) {
        double place = 0;
        for (const auto& bulb : bulbs.children()) {
          const double light = std::cos(pi * (progress - place++ / count));  // brightest where the light is
          bulb->setAlpha(FADED + (1 - FADED) * std::pow(light, 12));
        }
      })
      .repeat(0)
      .ownedBy(bulbs);
}

void waitForStar(Container& sky) {
  constexpr double LEAST_SECONDS = 12, MORE_SECONDS = 18, FALL_SECONDS = 0.9;
  frames().delayCall(LEAST_SECONDS + MORE_SECONDS * MathUtils::random(), sky.alive([&sky] {
    const Point start{1280 * MathUtils::random(), 40 + 60 * MathUtils::random()};
    const double side = start.x < 640 ? 1 : -1;
    const auto star = Pictures::putLight(sky, "shooting_star", start);
    star->setScaleX(side);
    star->setRotation(0.45 * side);
    frames()
        .tween(*star, FALL_SECONDS, Ease::OUT)
        ->to(Property::X, start.x + 420 * side)
        .to(Property::Y, start.y + 200)
        .from(Property::ALPHA, 1, 0)
        .ownedBy(*star)
        .onComplete([&node = *star] { node.removeFromParent(true); });
    waitForStar(sky);
  }));
}

}  // namespace

void playEveningFair(const std::shared_ptr<Container>& fair, Color light) {
  if (!fair) return;
  const auto evening = elementOf<Container>(fair, "evening");
  const auto wheel = elementOf<Container>(evening, "wheel");
  const auto ring = elementOf(wheel, "ring");
  if (ring) turnWheel(*wheel, *ring);
  if (evening) {
    for (const auto& part : evening->children())
      if (part->name == "flag") wave(*part);
    tint(*evening, light);
  }
  if (const auto bulbs = elementOf<Container>(fair, "bulbs")) glow(*bulbs);
  waitForStar(*fair);
}

}  // namespace ravelo
