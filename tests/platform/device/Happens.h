#pragma once

#include "platform/loop/Device.h"

namespace ravelo {

// Moves a device whose clock is moved by hand until something is so. Each frame waits for the answers and
// files that are under way, so it takes as many frames on every machine. False after ten minutes of the
// game's time.
template <class Condition>
bool happens(Device& device, Condition condition) {
  for (int frame = 0; frame < 10 * 60 * Device::FRAMES_PER_SECOND; ++frame) {
    if (condition()) return true;
    device.turn();
  }
  return condition();
}

}  // namespace ravelo
