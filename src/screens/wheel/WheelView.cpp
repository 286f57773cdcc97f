#include "screens/wheel/WheelView.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <utility>

#include "base/EventDispatcher.h"
#include "engine/core/Framework.h"
#include "platform/display/Container.h"
#include "platform/loop/Device.h"
#include "platform/time/FrameClock.h"
#include "ui/layout/SBuilder.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double PI = std::numbers::pi, TURN = 2 * PI;

constexpr double SECTOR = PI / 4;
constexpr double TOP_SPEED = 0.04, ACCELERATION = 0.0005, LOWEST_SPEED = 0.0005;

// Once somebody waits for a prize, time flies for the wheel: at its own pace it would take twenty seconds to
// stop.
constexpr double HURRY = 4, HASTE = 0.12;  // the pace, and the share of the way to it in a frame
constexpr double IMPATIENCE = 0.25;        // it grows towards the end, which would else be a crawl

// It begins to slow down as soon as it is so far behind its target.
constexpr double SLOWS_FROM = TURN - 1.74533, SLOWS_UNTIL = TURN - 2.0944;

// Where in a sector it stops: from just before its peg to just behind the other one.
constexpr double STOPS[] = {-0.1, 0.04317477042468104, 0.1863495408493621, 0.32952431127404314,
                            0.4726990816987242};

// A peg pushes the pointer for the first third of a sector, and lets it swing back.
constexpr double PUSH = PI / 12, MAX_LEAN = PI / 4, SWING_BACK = 0.04, PEG = 0.04;

constexpr Color SHADE = 0x434343;
constexpr double SHADE_STRENGTH = 0.9, SHADE_TIME = 0.25;

// Frames come a little early or late, which must not show. Where they come much later, the wheel makes up for
// it; by more than two it would leap over the place where it begins to slow down.
double framesIn(double seconds) {
  const double frames = seconds * Device::FRAMES_PER_SECOND;
  return frames > 1.2 ? std::min(frames, 2.0) : 1;
}

double positive(double angle) {  // the same direction, from 0 to a whole turn
  const double rest = std::fmod(angle, TURN);
  return rest < 0 ? rest + TURN : rest;
}

}  // namespace

WheelView::WheelView(const std::shared_ptr<Container>& ui, std::uint32_t seed)
    : _wheel(elementOf(ui, "wheel")),
      _spokes(elementOf(ui, "wheel|spokes")),
      _selector(elementOf(ui, "wheel_selector")),
      _center(elementOf(ui, "fortune_whell_center")),
      _rand(seed) {
  _wheel->addEventListener(NodeEvent::ENTER_FRAME, listener(&WheelView::onFrame));
}

void WheelView::run() {
  if (!_isMoving) {
    _speed = 0;
    _pace = 1;
  }
  _arc = 0;
  _isHurrying = false;
  _isMoving = true;
}

void WheelView::spin() {
  _isHurrying = true;
}

void WheelView::setWinSlot(int slot, std::function<void()> whenResting) {
  spin();
  _target = -(slot * SECTOR + STOPS[_rand.nextInt(std::size(STOPS))]);
  _whenResting = std::move(whenResting);
}

void WheelView::onFrame(const Event& event) {
  if (!_isMoving) return;
  _pace += (wantedPace() - _pace) * HASTE;
  const double frames = framesIn(event.data.toNumber()) * _pace;
  turnTo(_wheel->rotation() + _speed * frames);
  if (_speed < TOP_SPEED && _arc == 0)
    _speed = std::min(_speed + ACCELERATION * frames, TOP_SPEED);
  else if (_whenResting)
    slowDown();
}

double WheelView::wantedPace() const {
  if (!_isHurrying) return 1;
  return _arc == 0 ? HURRY : HURRY * std::pow(_speed / TOP_SPEED, -IMPATIENCE);
}

// The speed falls with the way that is left.
void WheelView::slowDown() {
  const double way = positive(_target - _wheel->rotation());
  if (_arc == 0 && way > SLOWS_UNTIL && way < SLOWS_FROM) _arc = way;
  if (_arc == 0) return;
  _speed = TOP_SPEED * way / _arc;
  if (_speed >= LOWEST_SPEED) return;
  _isMoving = false;
  std::exchange(_whenResting, nullptr)();
}

void WheelView::turnTo(double rotation) {
  _wheel->setRotation(rotation);
  const double angle = positive(_wheel->rotation() + PEG + PI), inSector = std::fmod(angle, SECTOR);
  const double swing = std::min(_selector->rotation() + SWING_BACK * _pace, 0.0);
  if (inSector >= PUSH) return _selector->setRotation(swing);
  _selector->setRotation(std::min(swing, -inSector / PUSH * MAX_LEAN));
  if (std::exchange(_lastSector, static_cast<int>(angle / SECTOR)) == _lastSector) return;
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::WHEEL_SECTOR,
                     {.instance = "parallel_wheel_sector", .restart = false});
}

void WheelView::setDisable(bool disable) {
  auto& clock = frames();
  clock.removeTweens(*this);
  clock.tween(*this, SHADE_TIME)->to(_shade, disable ? 1 : 0).ownedBy(*this).onUpdate([this](double) {
    showShade();
  });
}

void WheelView::showShade() {
  for (const auto& part : {_wheel, _selector, _center})
    part->setDye(SHADE, SHADE_STRENGTH * _shade);
  if (_spokes) _spokes->setAlpha(1 - _shade);  // their pegs stand out over what is shown
}

}  // namespace ravelo
