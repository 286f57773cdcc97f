#include <gtest/gtest.h>

#include "match3/actions/ActionData.h"
#include "match3/board/FieldModel.h"
#include "match3/physics/ItemFaller.h"
#include "match3/physics/ItemSlider.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {
namespace {

struct FallingTest : testing::Test {
  ModelFactory models;
  GameCommunicator communicator;
  ActionStepPool pool;
  StepRef step = pool.makeStep();
  FieldModel field{3, 4, models, communicator};
  SeededRand random{5489};
  ItemFaller faller{field, random};
  ItemSlider slider{field, random};

  // Rows from the top: "o" a drop, "#" a drop under a cloud, "x" closed, "." empty.
  void lay(std::initializer_list<std::string_view> rows) {
    int y = 0;
    for (const std::string_view row : rows) {
      for (int x = 0; x < 3; ++x) {
        CellModel& cell = *field.getCell(x, y);
        const char what = row[static_cast<std::size_t>(x)];
        if (what == 'x') field.close(cell);
        if (what == 'o' || what == '#')
          field.setItemToCell(cell, models.createItem(ObjectType::DEFAULT, ItemColor::RED));
        if (what == '#') field.setBlockerToCell(x, y, models.createBlocker(ObjectType::CLOUD_1));
      }
      ++y;
    }
    field.connectCells();
  }
  std::string drops() {
    std::string text;
    for (const CellModel& cell : field.cells())
      text += cell.item ? 'o' : '.';
    return text;
  }
};

TEST_F(FallingTest, MovesAWholeColumnByOneCell) {
  lay({"..o", "o.o", "o.o", "..o"});
  faller.makeItemsFall(*step);
  EXPECT_EQ(drops(), "..o..oo.oo.o");
  ASSERT_EQ(step->records().size(), 2u);
  EXPECT_EQ(step->records()[0].toY, 3);  // the lowest first
  faller.makeItemsFall(*step);
  EXPECT_EQ(step->records().size(), 2u);  // once a step
}

TEST_F(FallingTest, SlidesWhereNoFallWillReach) {
  lay({"...", "#.o", ".xo", "..o"});
  slider.makeItemsSlide(*step);
  // Past the closed cell, into the column that nothing feeds; the hole it leaves is for the fall.
  EXPECT_EQ(drops(), "...o.o....oo");
  ASSERT_EQ(step->records().size(), 1u);
  EXPECT_EQ(step->records()[0].key, DropActionType::MOVE_DIAGONAL);
}

}  // namespace
}  // namespace ravelo
