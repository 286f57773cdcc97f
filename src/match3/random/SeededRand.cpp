/*
 * Keeps 624 signed words, hands them out one at a time with their bits mixed, and renews them all
 * when they are used up. Right shifts work on the signed words and copy the sign bit; masks and
 * left shifts go through unsigned ones.
 */
#include "match3/random/SeededRand.h"

#include <stdexcept>

namespace ravelo {

namespace {
constexpr std::size_t M = 397;
constexpr std::uint32_t MATRIX_A = 0x9908B0DF;
constexpr std::uint32_t UPPER_MASK = 0x80000000;
constexpr std::uint32_t LOWER_MASK = 0x7FFFFFFF;

std::int32_t asSigned(std::uint32_t pattern) {
  return static_cast<std::int32_t>(pattern);
}
std::uint32_t asUnsigned(std::int32_t value) {
  return static_cast<std::uint32_t>(value);
}
}  // namespace

SeededRand::SeededRand(std::uint32_t seed) : _seed(seed) {
  _state[0] = asSigned(seed);
  for (std::size_t i = 1; i < N; ++i) {
    const std::int32_t mixed = _state[i - 1] ^ (_state[i - 1] >> 30);
    // Two roundings, one after each operation: fused into one they would give another level.
    const double product = 1812433253.0 * mixed;
    const double sum = product + static_cast<double>(i);
    // The sum can be negative or far beyond 32 bits. It fits into 64, and the second conversion
    // keeps the low 32 bits; going there directly would be undefined.
    _state[i] = asSigned(static_cast<std::uint32_t>(static_cast<std::int64_t>(sum)));
  }
}

void SeededRand::regenerate() {
  // Renewed in place, so the order counts: from k = 227 on, the word 397 places further is one
  // that this pass has already changed.
  for (std::size_t k = 0; k < N; ++k) {
    const std::uint32_t y =
        (asUnsigned(_state[k]) & UPPER_MASK) | (asUnsigned(_state[(k + 1) % N]) & LOWER_MASK);
    const std::uint32_t twist = (y & 1) ? MATRIX_A : 0;
    _state[k] = _state[(k + M) % N] ^ (asSigned(y) >> 1) ^ asSigned(twist);
  }
  _next = 0;
}

std::uint32_t SeededRand::int32() {
  if (_next >= N) regenerate();
  std::int32_t y = _state[_next++];
  y ^= y >> 11;
  y ^= asSigned((asUnsigned(y) << 7) & 0x9D2C5680);
  y ^= asSigned((asUnsigned(y) << 15) & 0xEFC60000);
  y ^= y >> 18;
  return asUnsigned(y);
}

void SeededRand::setRange(std::uint32_t min, std::uint32_t max) {
  if (min >= max) throw std::invalid_argument("min can not be greater or equal to max");
  _rangeStart = min;
  _rangeLength = max - _rangeStart + 1;
}

std::uint32_t SeededRand::ranged() {
  return static_cast<std::uint32_t>(static_cast<std::uint64_t>(_rangeStart + nextFloat() * _rangeLength));
}

}  // namespace ravelo
