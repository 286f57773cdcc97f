/*
 * Keeps one goal counter and its picture up to date. Each new number plays a sound, pulses the
 * icon and rewrites the text, until the goal is reached and the tick replaces the text for good. A
 * positive _maxValue means counting up to it, otherwise the value counts down to 0. The parts of
 * the layout are held weakly and may be absent.
 */
#include "screens/game/TargetIconSB.h"

#include <algorithm>
#include <utility>

#include "engine/core/Framework.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/game/IconGroup.h"
#include "ui/layout/SBuilder.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double PULSE_SCALE = 1.15, PULSE_TIME = 0.25;

}  // namespace

TargetIconSB::TargetIconSB(int value, int maxValue, const std::shared_ptr<Container>& container,
                           std::string type)
    : _value(value),
      _maxValue(maxValue),
      _initValue(value),
      _type(std::move(type)),
      _text(elementOf<TextField>(container, "TXT_TARGET")),
      _icon(elementOf(container, "icon")),
      _active(elementOf(container, "active")),
      _complete(elementOf(container, "complete")) {
  if (const auto icon = _icon.lock()) {
    // The size at rest is noted here, before a pulse can change it.
    _iconWidth = icon->width();
    _iconHeight = icon->height();
  }
  if (const auto complete = _complete.lock()) complete->setVisible(false);
  if (const auto text = _text.lock()) text->setText(getText());
}

void TargetIconSB::setIcons(const std::vector<std::string>& names) {
  const auto icon = showIcons(_icon.lock(), names);
  if (!icon) return;
  // The new picture takes over as the icon, so its size has to be measured again for pulse().
  _icon = icon;
  _iconWidth = icon->width();
  _iconHeight = icon->height();
}

// Reads "3/10" when counting up to 10, and just "3" when counting down.
std::string TargetIconSB::getText() const {
  const auto value = std::to_string(_value);
  return _maxValue > 0 ? value + "/" + std::to_string(_maxValue) : value;
}

double TargetIconSB::percent() const {
  // Counting down is measured against the starting value: 5 left of 20 gives 0.25, and the share
  // shrinks as the goal comes nearer. A whole of 0 gives 0 instead of a division by zero.
  const int whole = _maxValue > 0 ? _maxValue : _initValue;
  return whole == 0 ? 0 : std::clamp(static_cast<double>(_value) / whole, 0.0, 1.0);
}

void TargetIconSB::updateValue(int newValue) {
  if (newValue == _value) return;
  const bool wasComplete = isComplete();
  if (wasComplete)
    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::TARGET_ACHIEVED_ALL,
                       {.instance = "parallel", .restart = false});
  else
    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::randomTargetAchieved(),
                       {.instance = "parallel", .restart = false, .maxParallelSounds = 3});
  pulse();
  _value = newValue;
  // A layout without a tick goes on showing the number even after the goal is reached.
  if (isComplete() && !_complete.expired()) return showComplete();
  if (const auto text = _text.lock()) text->setText(getText());
}

void TargetIconSB::pulse() {
  const auto icon = _icon.lock();
  FrameClock& clock = frames();
  // A pulse already running is left to finish. The target comes from the size at rest, so an icon
  // 80 wide grows to 92 and repeated pulses don't add up.
  if (!icon || clock.hasTweens(*icon)) return;
  clock.tween(*icon, PULSE_TIME, Ease::IN)
      ->to(Property::WIDTH, _iconWidth * PULSE_SCALE)
      .to(Property::HEIGHT, _iconHeight * PULSE_SCALE)
      .repeat(2, true)
      .ownedBy(*icon);
}

// For good: goals are never taken back.
void TargetIconSB::showComplete() {
  // The caller must have made sure that the tick exists, as updateValue() does. Further calls
  // change nothing, because text and active part are already gone.
  _complete.lock()->setVisible(true);
  if (const auto text = _text.lock()) text->removeFromParent(true);
  if (const auto active = _active.lock()) active->removeFromParent(true);
  _text.reset();
  _active.reset();
}

}  // namespace ravelo
