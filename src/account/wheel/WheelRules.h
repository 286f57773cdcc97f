#pragma once

namespace ravelo {

// What the game and its server both know of the wheel of fortune.
struct WheelRules {
  static constexpr int AVAILABLE_FROM_LEVEL = 8;  // or later, if the server's table says so
  static constexpr int SECTORS = 8;
};

}  // namespace ravelo
