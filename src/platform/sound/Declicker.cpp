#include "platform/sound/Declicker.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace ravelo {

void Declicker::process(std::span<std::int16_t> samples) {
  constexpr float LEFT = 0.997F;  // of the distance, after each sample
  const std::size_t sides = _sides.size();
  if (samples.size() < 2 * sides) return;
  const bool mayJump = _buffers > 0 && _buffers-- > 0;
  for (std::size_t side = 0; side < sides; ++side) {
    auto& [next, distance] = _sides[side];
    if (mayJump) distance += next - samples[side];
    const std::size_t last = samples.size() - sides + side;
    next = 2.0F * samples[last] - samples[last - sides];
    for (std::size_t i = side; i < samples.size() && std::abs(distance) > 0.5F; i += sides) {
      samples[i] = static_cast<std::int16_t>(std::clamp(samples[i] + distance, -32767.0F, 32767.0F));
      distance *= LEFT;
    }
  }
}

}  // namespace ravelo
