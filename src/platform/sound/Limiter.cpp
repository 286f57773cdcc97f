#include "platform/sound/Limiter.h"

#include <algorithm>
#include <cmath>

namespace ravelo {

namespace {

constexpr float MOST = 32767 * 0.89F;  // 1 dB below what can be played: loudspeakers overshoot
// Of the way to the wanted volume, 44100 times a second: there in 5 ms, and back in half a second.
constexpr float FALL = 0.025F, RISE = 0.00015F;

std::int16_t sampleOf(float value) {
  return static_cast<std::int16_t>(std::lround(std::clamp(value, -32767.0F, 32767.0F)));
}

}  // namespace

void Limiter::process(std::span<std::int16_t> samples) {
  for (std::size_t i = 0; i + 1 < samples.size(); i += 2) {
    Moment& newest = _coming[_next];
    newest = {_gain * samples[i], _gain * samples[i + 1]};
    newest.volume = MOST / std::max({std::abs(newest.left), std::abs(newest.right), MOST});
    _next = (_next + 1) % AHEAD;

    if (newest.volume < 1) _loudFor = AHEAD;
    float wanted = 1;
    if (_loudFor > 0) {
      --_loudFor;
      wanted = std::ranges::min(_coming, {}, &Moment::volume).volume;
    }
    _volume += (wanted - _volume) * (wanted < _volume ? FALL : RISE);
    const Moment& oldest = _coming[_next];
    samples[i] = sampleOf(oldest.left * _volume);
    samples[i + 1] = sampleOf(oldest.right * _volume);
  }
}

}  // namespace ravelo
