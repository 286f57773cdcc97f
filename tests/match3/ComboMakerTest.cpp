#include <gtest/gtest.h>

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "match3/board/FieldModel.h"
#include "match3/matching/ComboMaker.h"
#include "match3/matching/ComboTemplates.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

using Counts = std::map<std::string_view, int>;

// A board of rows: a letter is a colour (in the order of the colours, from a), '.' no drop. Capitals are bombs.
struct Board {
  explicit Board(const std::vector<std::string>& rows)
      : field(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), models, communicator) {
    field.activeBoardArea.setTarget({4, 4});
    field.connectCells();
    for (CellModel& cell : field.cells()) {
      const char letter = rows[static_cast<std::size_t>(cell.y)][static_cast<std::size_t>(cell.x)];
      if (letter == '.') continue;
      const bool bomb = letter < 'a';
      field.setItemToCell(cell, models.createItem(bomb ? ObjectType::BOMB : ObjectType::DEFAULT,
                                                  colorFromId(letter - (bomb ? 'A' : 'a') + 1)));
    }
  }

  ItemModel& drop(int x, int y) { return *field.getItem(x, y); }
  void block(int x, int y, ObjectType type) { field.setBlockerToCell(x, y, models.createBlocker(type)); }
  std::vector<DropsComboData> search(TriggerDrops triggers = {}) {
    std::vector<DropsComboData> found;
    ComboMaker::searchCombinations(field, triggers, found);
    return found;
  }

  ModelFactory models;
  GameCommunicator communicator;
  FieldModel field;
};

template <class Move>
Counts countByShape(const std::vector<Move>& moves) {
  Counts counts;
  for (const Move& move : moves)
    ++counts[move.config->name];
  return counts;
}

// On a board of one colour every template lies everywhere.
TEST(ComboMaker, LooksForEveryShapeEverywhere) {
  Board board(std::vector<std::string>(9, "aaaaaaaaa"));
  EXPECT_EQ(countByShape(board.search()), (Counts{{"combo_three", 126},
                                                  {"combo_four_horizontal", 54},
                                                  {"combo_four_vertical", 54},
                                                  {"combo_five", 90},
                                                  {"combo_t_or_l", 441},
                                                  {"combo_quad4", 64},
                                                  {"combo_quad5", 448},
                                                  {"combo_big_t", 300}}));
  EXPECT_EQ(ComboMaker::getAllPossibleCombo(board.field).size(), 4580u);
}

}  // namespace
}  // namespace ravelo
