#include <gtest/gtest.h>

#include <cctype>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "match3/board/FieldModel.h"
#include "match3/matching/ComboMaker.h"
#include "match3/matching/ComboTemplates.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

using Rows = std::vector<std::string>;

// A board of a few rows. Each letter is a colour, a capital one a bomb of that colour; '.' is an empty cell.
struct Board {
  explicit Board(const Rows& rows)
      : field(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), models, communicator) {
    field.activeBoardArea.setTarget({4, 4});
    field.connectCells();
    for (CellModel& cell : field.cells()) {
      const char letter = rows[static_cast<std::size_t>(cell.y)][static_cast<std::size_t>(cell.x)];
      if (letter == '.') continue;
      const bool bomb = std::isupper(static_cast<unsigned char>(letter));
      const ItemColor color = colorFromId(letter - (bomb ? 'A' : 'a') + 1);
      field.setItemToCell(cell, models.createItem(bomb ? ObjectType::BOMB : ObjectType::DEFAULT, color));
    }
  }

  ItemModel* drop(FieldCoord at) { return field.getItem(at.x, at.y); }
  void put(int x, int y, ObjectType blocker) { field.setBlockerToCell(x, y, models.createBlocker(blocker)); }
  std::vector<DropsComboData> search(TriggerDrops triggers = {}) const {
    std::vector<DropsComboData> found;
    ComboMaker::searchCombinations(field, triggers, found);
    return found;
  }
  // Swaps, asks, and swaps back.
  bool matchesAfterSwap(FieldCoord from, FieldCoord to) {
    field.swap(*field.getCell(from), *field.getCell(to));
    const bool matches = ComboMaker::hasSimpleCombo(field);
    field.swap(*field.getCell(from), *field.getCell(to));
    return matches;
  }

  ModelFactory models;
  GameCommunicator communicator;
  FieldModel field;
};

TEST(ComboMaker, LooksForEveryShapeEverywhere) {
  const Board board(Rows(9, "aaaaaaaaa"));
  std::map<std::string_view, int> counts;
  for (const DropsComboData& match : board.search())
    ++counts[match.config->name];
  EXPECT_EQ(counts, (std::map<std::string_view, int>{{"combo_three", 126},
                                                     {"combo_four_horizontal", 54},
                                                     {"combo_four_vertical", 54},
                                                     {"combo_five", 90},
                                                     {"combo_t_or_l", 441},
                                                     {"combo_quad4", 64},
                                                     {"combo_quad5", 448},
                                                     {"combo_big_t", 300}}));
  EXPECT_EQ(ComboMaker::getAllPossibleCombo(board.field).size(), 4580u);
}

// What is left of the matches once the better ones have taken their cells. The picture shows the cells of
// each, 1 for the first, and '*' where its special comes.
TEST(ComboMaker, BetterMatchesTakeTheirCells) {
  const struct {
    const char* name;
    Rows rows, kept;
    int score;  // of the first
    FieldCoord master{-1, -1}, slave{-1, -1};
  } cases[] = {
      {"three", {"aaa"}, {"111"}, 60},
      {"four", {"aaaa"}, {"1*11"}, 120},
      {"four upright", {"a", "a", "a", "a"}, {"1", "*", "1", "1"}, 120},
      {"five", {"aaaaa"}, {"11*11"}, 200},
      {"the sixth of a row stays", {"aaaaaa"}, {"11*11."}, 200},
      {"square", {"aa", "aa"}, {"*1", "11"}, 120},
      {"square of five", {"aaa", "aaa"}, {"1*1", ".11"}, 200},
      {"cross", {".a.", "aaa", ".a."}, {".1.", "1*1", ".1."}, 200},
      {"big T", {"..a", "..a", "aaa", "..a", "..a"}, {"..1", "..1", "11*", "..1", "..1"}, 280},
      {"big T with a short stem", {"..a..", "aaaaa"}, {"..1..", "11*11"}, 240},
      {"a beaten match keeps its other cells", {"aaaaa", "a....", "a...."}, {"11*11", ".....", "....."}, 200},
      {"two colours", {"aaabbbb"}, {"2221*11"}, 120},
      {"a bomb in the centre stays", {"aaAaa"}, {"*1111"}, 200},
      {"nothing but bombs", {"AAAA"}, {"111*"}, 120},
      {"where the player moved", {"aaaaab"}, {"1*111."}, 200, {1, 0}, {5, 0}},
      {"the other drop of the swap", {"aaaab"}, {"111*."}, 120, {4, 0}, {3, 0}},
      {"a moved bomb speaks for both", {"aaaaB"}, {"*111."}, 120, {4, 0}, {3, 0}},
      {"the other drop is a bomb", {"Aaaa"}, {"1*11"}, 120, {1, 0}, {0, 0}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Board board(test.rows);
    TriggerDrops swapped;
    if (test.master.x >= 0) swapped = {board.drop(test.master), board.drop(test.slave)};
    std::vector<DropsComboData> matches = board.search(swapped);
    DropsMatcher::filterCombo(matches);

    Rows picture(test.rows.size(), std::string(test.rows[0].size(), '.'));
    const auto at = [&picture](int x, int y) -> char& {
      return picture[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)];
    };
    char number = '1';
    for (const DropsComboData& match : matches) {
      for (const int index : match.cells)
        at(board.field.cellAt(index).x, board.field.cellAt(index).y) = number;
      if (match.trigger) at(match.trigger->x, match.trigger->y) = '*';
      ++number;
    }
    EXPECT_EQ(picture, test.kept);
    EXPECT_EQ(matches[0].score, test.score);
  }
}

TEST(ComboMaker, SeesOnlyDropsThatCanMatchNow) {
  Board row({"aaaa"});
  row.put(1, 0, ObjectType::ANTI_MOVE);
  EXPECT_TRUE(ComboMaker::hasSimpleCombo(row.field));
  row.put(2, 0, ObjectType::CLOUD_1);
  EXPECT_FALSE(ComboMaker::hasSimpleCombo(row.field));

  Board falling({"aaa", "..."});
  falling.field.moveDrop(*falling.field.getCell(1, 0), *falling.field.getCell(1, 1));
  falling.field.moveDrop(*falling.field.getCell(1, 1), *falling.field.getCell(1, 0));
  EXPECT_FALSE(ComboMaker::hasSimpleCombo(falling.field));
  falling.field.resetMove([](const ItemModel&) {});
  EXPECT_TRUE(ComboMaker::hasSimpleCombo(falling.field));

  Board tall({"b", "c", "b", "c", "b", "c", "b", "a", "a", "a", "c", "b"});
  EXPECT_FALSE(ComboMaker::hasSimpleCombo(tall.field));  // the window ends at row 8
  tall.field.activeBoardArea.setTarget({0, 10});
  ASSERT_EQ(tall.search().size(), 1u);
  EXPECT_EQ(tall.search()[0].cells[0], 7);
}

TEST(ComboMaker, PossibleMovesKnowWhereTheMatchWillStand) {
  Board board({"aabc", "cdab"});
  const std::vector<DropsBaseData> moves = ComboMaker::getAllPossibleCombo(board.field);
  ASSERT_EQ(moves.size(), 1u);
  EXPECT_EQ(moves[0].config->name, "combo_three");
  EXPECT_TRUE(moves[0].moveFrom.isAt(2, 1));
  EXPECT_TRUE(moves[0].moveTo.isAt(2, 0));
  EXPECT_EQ(std::vector<int>(moves[0].cells.begin(), moves[0].cells.end()), (std::vector{0, 1, 2}));
  EXPECT_EQ(std::vector<int>(moves[0].items.begin(), moves[0].items.end()), (std::vector{0, 1, 6}));

  // Either of two drops completes this square of five. The upper one moves unless it is locked.
  Board corner({".a.", "aba", ".aa"});
  const auto squareOfFive = [&corner] {
    for (const DropsBaseData& move : ComboMaker::getAllPossibleCombo(corner.field))
      if (move.config->name == "combo_quad5") return move;
    return DropsBaseData();
  };
  EXPECT_TRUE(squareOfFive().moveFrom.isAt(1, 0));
  corner.put(1, 0, ObjectType::ANTI_MOVE);
  EXPECT_TRUE(squareOfFive().moveFrom.isAt(0, 1));
}

// The quick searches, the templates and plain trying agree on boards of every size.
TEST(ComboMaker, AllSearchesFindTheSameSwaps) {
  using Swap = std::pair<int, int>;
  SeededRand random(7);
  int possible = 0;
  for (int round = 0; round < 600; ++round) {
    Rows rows(3 + random.nextInt(7), std::string(3 + random.nextInt(8), '.'));
    for (std::string& row : rows)
      for (char& letter : row)
        letter = static_cast<char>('a' + random.nextInt(6));
    Board board(rows);
    for (int locks = 0; locks < 4; ++locks)
      board.put(static_cast<int>(random.nextInt(3)), static_cast<int>(random.nextInt(3)),
                random.nextInt(2) ? ObjectType::ANTI_MOVE : ObjectType::CLOUD_1);
    ASSERT_EQ(ComboMaker::hasSimpleCombo(board.field), !board.search().empty());
    // Swaps are for boards at rest.
    while (ComboMaker::hasSimpleCombo(board.field))
      for (const DropsComboData& match : board.search()) {
        CellModel& cell = board.field.cellAt(match.cells[random.nextInt(3)]);
        board.field.transformDrop(*cell.item, ObjectType::NONE,
                                  colorFromId(1 + static_cast<int>(random.nextInt(6))));
      }

    std::map<Swap, bool> tried, marked, listed;
    const ComboMaker::SwapMasks masks = ComboMaker::findSwaps(board.field);
    board.field.forEachActiveCell([&](CellModel& cell) {
      for (const FieldCoord to : {FieldCoord{cell.x + 1, cell.y}, FieldCoord{cell.x, cell.y + 1}}) {
        const FieldCoord from = cell.getCoordinate();
        if (!board.field.activeBoardArea.isCoordinateActive(to.x, to.y) || !board.field.canSwap(from, to))
          continue;
        const Swap swap{cell.index, board.field.getCell(to)->index};
        if (board.matchesAfterSwap(from, to)) tried[swap] = true;
        if (hasBit(to.x > from.x ? masks.right : masks.down, windowBit(from.x, from.y))) marked[swap] = true;
      }
    });
    for (const DropsBaseData& move : ComboMaker::getAllPossibleCombo(board.field)) {
      const int from = board.field.getCell(move.moveFrom)->index,
                to = board.field.getCell(move.moveTo)->index;
      listed[std::minmax(from, to)] = true;
    }
    ASSERT_EQ(marked, tried);
    ASSERT_EQ(listed, tried);
    ASSERT_EQ(ComboMaker::hasPossibleCombo(board.field), !tried.empty());
    possible += !tried.empty();
  }
  EXPECT_GT(possible, 100);
  EXPECT_LT(possible, 600);
}

}  // namespace
}  // namespace ravelo
