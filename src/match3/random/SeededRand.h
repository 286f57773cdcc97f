#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

namespace ravelo {

// The generator behind every random decision of a level. A level is replayed from its seed, so the
// sequence is the same on every device and in every build, and the number and order of draws are part of
// the rules: a draw that looks useless must stay.
//
// It looks like the 32-bit Mersenne Twister but seeds itself in doubles and shifts with the sign: no
// standard generator gives its sequence.
class SeededRand {
 public:
  explicit SeededRand(std::uint32_t seed);

  // Each of these takes exactly one output.
  std::uint32_t int32();                                                 // 0 to 2^31 - 1
  std::uint32_t nextInt(std::uint32_t n) { return modulo(int32(), n); }  // 0 to n - 1; 0 for n = 0
  double nextFloat() { return int32() / 2147483647.0; }                  // 0 to 1, both included
  double nextDouble() { return (int32() & 0xFFFFFF) / 16777216.0; }      // 0 to 1, 1 excluded
  std::uint32_t ranged();  // of the range, or once in two thousand million draws the number behind it

  void setRange(std::uint32_t min, std::uint32_t max);  // both included

  std::uint32_t seed() const { return _seed; }

 private:
  static constexpr std::size_t N = 624;
  static std::uint32_t modulo(std::uint32_t value, std::uint32_t n) { return n ? value % n : 0; }
  void regenerate();

  std::array<std::int32_t, N> _state;
  std::size_t _next = N;
  std::uint32_t _seed;
  double _rangeStart = 0, _rangeLength = 0;
};

namespace VectorUtils {

// Exchanges every entry with one drawn from the whole list: n draws for n entries, one even for a single
// entry. Not the usual fair shuffle, and it has to stay so.
template <class List>
void shuffle(List& list, SeededRand& random) {
  const auto count = static_cast<std::uint32_t>(list.size());
  for (std::uint32_t i = 0; i < count; ++i)
    std::swap(list[i], list[random.int32() % count]);
}

// Takes a random entry out of the list; nothing, and no draw, when it is empty.
template <class Entry>
std::optional<Entry> randomPop(std::vector<Entry>& list, SeededRand& random) {
  if (list.empty()) return std::nullopt;
  const auto place = list.begin() + static_cast<std::ptrdiff_t>(random.int32() % list.size());
  Entry taken = std::move(*place);
  list.erase(place);
  return taken;
}

}  // namespace VectorUtils

}  // namespace ravelo
