#include "screens/wheel/WheelLamps.h"

#include <cmath>
#include <numbers>

#include "base/EventDispatcher.h"
#include "board/effects/Pictures.h"
#include "platform/display/Container.h"

namespace ravelo {

namespace {

// As the picture of the ring has them: one straight up, and then one every 15 degrees.
constexpr int LAMPS = 24;
constexpr double RADIUS = 284;

constexpr int LIGHTS = 6;                        // that run along them
constexpr double LAMPS_A_SECOND[] = {4, 16, 0};  // by mood
constexpr double FLASHES_A_SECOND = 2.5;

constexpr double TURN = 2 * std::numbers::pi;

}  // namespace

WheelLamps::WheelLamps(const std::shared_ptr<Container>& lamps) : _lamps(lamps) {
  if (!lamps) return;
  for (int lamp = 0; lamp < LAMPS; ++lamp) {
    const double angle = TURN * lamp / LAMPS;
    Pictures::putLight(*lamps, "bulb_light", {RADIUS * std::sin(angle), -RADIUS * std::cos(angle)});
  }
  lamps->addEventListener(NodeEvent::ENTER_FRAME, listener(&WheelLamps::onFrame));
}

void WheelLamps::onFrame(const Event& event) {
  const double seconds = event.data.toNumber();
  _way += seconds * LAMPS_A_SECOND[static_cast<int>(_mood)];
  _flash += seconds * FLASHES_A_SECOND;
  for (int lamp = 0; lamp < LAMPS; ++lamp)
    _lamps->childAt(lamp)->setAlpha(lightOf(lamp));
}

// Bright where a light is, and softly dark between two of them. Flashing lamps take turns with their
// neighbours.
double WheelLamps::lightOf(int lamp) const {
  if (_mood == Mood::FESTIVE) return 0.5 + 0.5 * std::sin(TURN * (_flash + lamp / 2.0));
  return std::pow(0.5 + 0.5 * std::cos(TURN * (_way - lamp) * LIGHTS / LAMPS), 3);
}

}  // namespace ravelo
