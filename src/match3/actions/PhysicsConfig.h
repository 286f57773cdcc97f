#pragma once

namespace ravelo {

// How fast a cascade plays, in seconds and factors.
namespace PhysicsConfig {
constexpr double START_SPEED_FACTOR = 1;
constexpr double MAX_SPEED_FACTOR = 1.6;
constexpr double SPEED_FACTOR_BONUS = 0.1;  // more with each step of a cascade
constexpr double STEP_DURATION = 0.25;
}  // namespace PhysicsConfig

}  // namespace ravelo
