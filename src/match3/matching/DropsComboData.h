#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"
#include "match3/catalogue/Vocabulary.h"

namespace ravelo {

struct ItemModel;

// One of the eight shapes of a match.
struct DropComboConfig {
  std::string_view name;
  int score;            // points for each cell
  int weight;           // of a possible move, for the hint
  ObjectType generate;  // the special drop that it makes, or NONE
};

// A few cells of the board by their index, in the order of a shape.
class ComboCells {
 public:
  void add(int cell) { _cells[_count++] = static_cast<std::int16_t>(cell); }
  std::size_t size() const { return _count; }
  int operator[](std::size_t i) const { return _cells[i]; }
  const std::int16_t* begin() const { return _cells.data(); }
  const std::int16_t* end() const { return _cells.data() + _count; }

 private:
  std::array<std::int16_t, 7> _cells{};  // the largest shape has seven
  std::uint8_t _count = 0;
};

// A match that stands on the board.
struct DropsComboData {
  const DropComboConfig* config = nullptr;
  ComboCells cells;
  int center = -1;               // cell index; none for a line of three
  ItemModel* trigger = nullptr;  // the drop that becomes the special
  int score = 0;                 // points for all its cells
  int cascade = 1;               // the how-manieth match of the move
};

// A swap that the player could make: it completes a shape, or fires a mix.
struct DropsBaseData {
  FieldCoord moveFrom, moveTo;
  const DropComboConfig* config = nullptr;  // none for a mix
  MixType mix = MixType::NONE;
  ComboCells cells;  // where the match stands after the swap; for a mix its two cells
  ComboCells items;  // where the drops of the match stand now
  int weight = 0;    // the higher, the better a hint
};

// The two drops of a swap, the one that the player moved first.
struct TriggerDrops {
  ItemModel* master = nullptr;
  ItemModel* slave = nullptr;

  explicit operator bool() const { return master != nullptr; }
};

}  // namespace ravelo
