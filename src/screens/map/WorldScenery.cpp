#include "screens/map/WorldScenery.h"

#include <cmath>
#include <numbers>
#include <string_view>

#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr double DRIFT_SPEED = 3;  // units a second
constexpr double BOB_HEIGHT = 4;
constexpr double ROCK_ANGLE = 3 * std::numbers::pi / 180;
constexpr double DIMMEST_GLOW = 0.85, BRIGHTEST_PORTAL = 0.15;
constexpr double CAROUSEL_SECONDS = 20;  // for a whole round
constexpr double FOLDED_FLAG = 0.7, FLAG_ANGLE = 0.12;
constexpr int HOPS = 2;
constexpr double HOP_HEIGHT = 14, HOP_TIME = 0.2, BURST_TIME = 0.8;

double between(double least, double most) {
  return least + MathUtils::random() * (most - least);
}

}  // namespace

WorldScenery::WorldScenery(const Container& world) : _width(world.childNamed("tiles")->width()) {
  collect(world);
  for (const Thing& thing : _things)
    if (thing.motion == Motion::BURST) thing.node->setVisible(false);
  burstOnce();
  hop();
}

void WorldScenery::collect(const Container& parent) {
  static constexpr struct {
    std::string_view name;
    Motion motion;
    double shortest, longest;  // period
  } KINDS[] = {
      {"cloud", Motion::DRIFT, 0, 0},     {"wheel_ring", Motion::TURN, 90, 90},
      {"balloon", Motion::BOB, 5, 7},     {"boat", Motion::BOB, 5, 7},
      {"horse", Motion::ROCK, 2, 2},      {"glow", Motion::GLOW, 3, 3},
      {"portal_in", Motion::SWELL, 4, 4}, {"portal_out", Motion::SWELL, 4, 4},
      {"firework", Motion::BURST, 0, 0},  {"guest", Motion::HOP, 0, 0},
      {"flag", Motion::WAVE, 1.8, 2.4},
  };
  for (const auto& node : parent.children()) {
    for (const auto& kind : KINDS)
      if (node->name == kind.name)
        _things.push_back({node, kind.motion, node->x(), node->y(), node->scaleX(), node->alpha(),
                           between(kind.shortest, kind.longest), MathUtils::random()});
    const auto* group = dynamic_cast<const Container*>(node.get());
    if (group && group->name == "carousel")
      _carousels.emplace_back(*group);
    else if (group)
      collect(*group);
  }
}

void WorldScenery::advance(double seconds, double top, double bottom) {
  _time += seconds;
  _top = top;
  _bottom = bottom;
  for (const Thing& thing : _things)
    move(thing);
  for (Carousel& carousel : _carousels)
    carousel.turnTo(_time / CAROUSEL_SECONDS);
}

void WorldScenery::move(const Thing& thing) const {
  const double turns = thing.period > 0 ? _time / thing.period + thing.phase : 0;
  const double wave = std::sin(turns * 2 * std::numbers::pi);
  switch (thing.motion) {
    case Motion::DRIFT: {
      const double margin = thing.node->width() / 2;  // out on the right, in again on the left
      const double way = _width + 2 * margin;
      return thing.node->setX(std::fmod(thing.x + margin + _time * DRIFT_SPEED, way) - margin);
    }
    case Motion::TURN:
      return thing.node->setRotation(turns * 2 * std::numbers::pi);
    case Motion::BOB:
      return thing.node->setY(thing.y + wave * BOB_HEIGHT);
    case Motion::ROCK:
      return thing.node->setRotation(wave * ROCK_ANGLE);
    case Motion::GLOW:
      return thing.node->setAlpha(thing.alpha * (1 - (1 - DIMMEST_GLOW) * (1 + wave) / 2));
    case Motion::SWELL:
      if (thing.node->isTouchable()) thing.node->setBrightness(BRIGHTEST_PORTAL * (1 + wave) / 2);
      return;
    case Motion::WAVE:
      thing.node->setScaleX(thing.scaleX * (1 - (1 - FOLDED_FLAG) * (1 + wave) / 2));
      return thing.node->setRotation(FLAG_ANGLE * (1 + wave) / 2);
    case Motion::BURST:
    case Motion::HOP:
      return;
  }
}

std::shared_ptr<Node> WorldScenery::anyInView(Motion motion) const {
  std::vector<std::shared_ptr<Node>> seen;
  for (const Thing& thing : _things)
    if (thing.motion == motion && thing.y > _top && thing.y < _bottom) seen.push_back(thing.node);
  return seen.empty() ? nullptr : seen[std::size_t(MathUtils::random() * double(seen.size()))];
}

void WorldScenery::burstOnce() {
  frames().delayCall(between(6, 10), alive([this] { burstOnce(); }));
  const auto firework = anyInView(Motion::BURST);
  if (!firework) return;
  firework->setVisible(true);
  frames()
      .tween(*firework, BURST_TIME, Ease::OUT)
      ->from(Property::SCALE, 0.2 * firework->scale(), firework->scale())
      .ownedBy(*firework)
      .onComplete([&firework = *firework] { firework.setVisible(false); });
}

void WorldScenery::hop() {
  frames().delayCall(between(1, 3), alive([this] { hop(); }));
  if (const auto guest = anyInView(Motion::HOP))
    frames()
        .tween(*guest, HOP_TIME, Ease::OUT)
        ->to(Property::Y, guest->y() - HOP_HEIGHT)
        .repeat(2 * HOPS, true)
        .ownedBy(*guest);
}

}  // namespace ravelo
