#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

#include "match3/board/WindowMask.h"
#include "match3/matching/DropsComboData.h"

namespace ravelo {

// The simplest matches. Every shape holds one or more of them.
enum SimpleCombo : std::uint8_t { LINE_ACROSS = 1, LINE_UPRIGHT = 2, SQUARE = 4 };

// Those among the drops of one colour.
constexpr unsigned simpleCombosIn(WindowMask drops) {
  const WindowMask pairs = drops & withRight(drops), upright = drops & withBelow(drops);
  return (pairs & withRight(pairs) ? LINE_ACROSS : 0) | (upright & withBelow(upright) ? LINE_UPRIGHT : 0) |
         (pairs & withBelow(pairs) ? SQUARE : 0);
}

// A small grid of cells with which matches are looked for, written row by row: "121/010/010".
struct ComboTemplate {
  enum Code : char {
    EMPTY = '0',      // anything
    FILLED = '1',     // a drop of the match
    CENTER = '2',     // the same, and the best place for the special
    SWAP_FROM = '7',  // a drop of the match's colour that the player could move
    SWAP_TO = '8'     // to here, where any drop may lie
  };
  struct Cell {
    std::int8_t offset;  // from the grid's top left corner, in bits of a window mask
    char code;
  };

  constexpr ComboTemplate() = default;
  // An upright one is written lying down.
  constexpr explicit ComboTemplate(std::string_view grid, bool upright = false) {
    const auto width = static_cast<int>(std::min(grid.find('/'), grid.size()));
    const int height = (static_cast<int>(grid.size()) + 1) / (width + 1);
    const int columns = upright ? height : width, rows = upright ? width : height;
    WindowMask drops = 0;
    for (int y = 0; y < rows; ++y)
      for (int x = 0; x < columns; ++x) {
        const int place = upright ? x * (width + 1) + y : y * (width + 1) + x;
        const char code = grid[static_cast<std::size_t>(place)];
        if (code == EMPTY) continue;
        _cells[_count++] = {static_cast<std::int8_t>(windowBit(x, y)), code};
        drops |= maskOf(x, y);
      }
    _simple = simpleCombosIn(drops);
    for (int y = 0; y <= WINDOW_SIZE - rows; ++y)
      for (int x = 0; x <= WINDOW_SIZE - columns; ++x)
        _places |= maskOf(x, y);
  }

  // Row by row.
  constexpr const Cell* begin() const { return _cells.data(); }
  constexpr const Cell* end() const { return _cells.data() + _count; }

  // Its simple matches: only colours that have them all need a closer look.
  constexpr unsigned simpleCombos() const { return _simple; }
  // The places for its top left corner where all its drops have the colour.
  constexpr WindowMask fits(WindowMask color) const {
    WindowMask places = _places;
    for (const Cell& cell : *this) {
      if (cell.code != SWAP_TO) places &= color >> cell.offset;
      if (!places) break;
    }
    return places;
  }

 private:
  std::array<Cell, 8> _cells{};
  std::uint8_t _count = 0;
  std::uint8_t _simple = 0;
  WindowMask _places = 0;  // where the whole grid lies in the window
};

// Templates in the order in which they are looked for.
class ComboTemplates {
 public:
  // Grids with blanks between them; the upright ones come last.
  constexpr explicit ComboTemplates(std::string_view grids, std::string_view uprightGrids = {}) {
    add(grids, false);
    add(uprightGrids, true);
  }

  constexpr const ComboTemplate* begin() const { return _templates.data(); }
  constexpr const ComboTemplate* end() const { return _templates.data() + _count; }

 private:
  constexpr void add(std::string_view grids, bool upright) {
    while (!grids.empty()) {
      const std::size_t length = std::min(grids.find(' '), grids.size());
      _templates[_count++] = ComboTemplate(grids.substr(0, length), upright);
      grids.remove_prefix(std::min(length + 1, grids.size()));
    }
  }

  std::array<ComboTemplate, 24> _templates{};
  std::uint8_t _count = 0;
};

struct ComboShape {
  DropComboConfig config;
  ComboTemplates standing;
  ComboTemplates possible;  // one swap away
};

// The best first. They are looked for in this order, and where matches overlap, the first one wins.
extern const std::array<ComboShape, 8> COMBO_SHAPES;

}  // namespace ravelo
