#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

namespace ravelo {

// A set of cells of the board, one bit each, in row order: rows from the top, each row from the left.
// The rules walk these sets instead of the board, so quiet areas cost nothing.
class CellSet {
 public:
  static constexpr int MAX_CELLS = 4096;  // no board is larger

  explicit CellSet(int cells = 0) : _words((static_cast<std::size_t>(cells) + 63) / 64) {}

  bool has(int cell) const { return (_bits[word(cell)] >> (cell & 63)) & 1; }
  void add(int cell) { _bits[word(cell)] |= bit(cell); }
  void remove(int cell) { _bits[word(cell)] &= ~bit(cell); }
  void put(int cell, bool in) { in ? add(cell) : remove(cell); }
  void clear() { std::fill_n(_bits.begin(), _words, 0); }

  bool isEmpty() const {
    return std::all_of(_bits.begin(), _bits.begin() + static_cast<std::ptrdiff_t>(_words),
                       [](std::uint64_t bits) { return bits == 0; });
  }
  int count() const {
    int sum = 0;
    for (std::size_t i = 0; i < _words; ++i)
      sum += std::popcount(_bits[i]);
    return sum;
  }

  // Calls with the index of each cell in row order. Cells that join or leave meanwhile may be missed or
  // still be seen: collect first where the walk changes the set.
  template <class Function>
  void forEach(Function function) const {
    for (std::size_t i = 0; i < _words; ++i)
      for (std::uint64_t bits = _bits[i]; bits; bits &= bits - 1)
        function(static_cast<int>(i * 64) + std::countr_zero(bits));
  }

  // The same, but passes over the cells of another set.
  template <class Function>
  void forEachWithout(const CellSet& other, Function function) const {
    for (std::size_t i = 0; i < _words; ++i)
      for (std::uint64_t bits = _bits[i] & ~other._bits[i]; bits; bits &= bits - 1)
        function(static_cast<int>(i * 64) + std::countr_zero(bits));
  }

  CellSet& operator&=(const CellSet& other) {
    for (std::size_t i = 0; i < _words; ++i)
      _bits[i] &= other._bits[i];
    return *this;
  }
  CellSet& operator|=(const CellSet& other) {
    for (std::size_t i = 0; i < _words; ++i)
      _bits[i] |= other._bits[i];
    return *this;
  }
  CellSet& operator-=(const CellSet& other) {
    for (std::size_t i = 0; i < _words; ++i)
      _bits[i] &= ~other._bits[i];
    return *this;
  }

  // The 64 cells from this one on, the first in the lowest bit; cells past the end of the board are 0.
  std::uint64_t from(int cell) const {
    const std::size_t first = word(cell);
    const int shift = cell & 63;
    if (shift == 0) return _bits[first];
    const std::uint64_t next = first + 1 < _bits.size() ? _bits[first + 1] : 0;
    return _bits[first] >> shift | next << (64 - shift);
  }

 private:
  static std::size_t word(int cell) { return static_cast<std::size_t>(cell) / 64; }
  static std::uint64_t bit(int cell) { return std::uint64_t{1} << (cell & 63); }

  std::array<std::uint64_t, MAX_CELLS / 64> _bits{};
  std::size_t _words;
};

}  // namespace ravelo
