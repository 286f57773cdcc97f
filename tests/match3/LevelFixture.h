#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "match3/MessageLog.h"
#include "match3/actions/ActionEventProcessor.h"
#include "match3/board/FieldModel.h"
#include "match3/bots/Bots.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

// A level of a few lines, played without pictures:
//
//   LevelFixture game({"RRG.", "GGR.", "...."});
//   game.put(3, 2, ObjectType::CLOUD_2);
//   game.start();
//   EXPECT_TRUE(game.swap(2, 0, 2, 1));
//   EXPECT_EQ(game.rows()[0], "...");
//
// One letter a cell:
//   C Y O G R P B K   a plain drop: cyan, yellow, orange, green, red, purple, blue, black
//   .                 a plain drop in a colour that the fill chooses
//   -                 an open cell without a drop
//   #                 no part of the board
//
// It is a collector level that wants more blue drops than it can ever get, with 50 moves; drops come in at
// the top. Change config and info before start().
class LevelFixture {
 public:
  static constexpr std::string_view LETTERS = "-CYOGRPBK";

  explicit LevelFixture(std::vector<std::string_view> rows) {
    const std::size_t width = rows.front().size();
    for (const std::string_view row : rows) {
      std::vector<std::vector<int>>& cells = config->tileMap.emplace_back();
      for (const char letter : row)
        cells.push_back(codesOf(letter));
    }
    config->accelerationMap.assign(rows.size(), std::vector<Direction>(width, Direction::DOWN));
    for (int x = 0; x < static_cast<int>(width); ++x) {
      SpawnPointData& point = config->spawnPoints.emplace_back();
      point.coordinate = {x, 0};
      point.normal = Normal{0, 1};
    }
    setType(LevelType::COLLECTOR);
    config->levelVariant.collectorTargets = {{10007, 100000}};
  }

  // Before the start.
  void setType(LevelType type) { config->levelVariant.type = type; }
  void put(int x, int y, int code) {
    config->tileMap[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)].push_back(code);
  }
  // A drop keeps the colour that stands there; a blocker joins it.
  void put(int x, int y, ObjectType type) { put(x, y, traits(type).code); }

  // Builds and fills the board. Nothing has moved yet: matches in the rows still stand.
  void start(std::uint32_t seed = 5489) {
    level = std::make_unique<Match3Logic>(std::move(config), info, bus, movesLog, SeedSource{seed, 0});
    level->init(makeProcessor ? makeProcessor(*level) : std::make_unique<Recorder>(*this));
  }
  // Lets the board come to rest.
  void settle() {
    steps.clear();
    level->startAutoFalling();
  }
  // False: the two drops went back.
  bool swap(int x, int y, int toX, int toY) {
    steps.clear();
    const int before = level->gameMode().steps();
    level->makeSwap(*drop(x, y), *drop(toX, toY));
    return level->gameMode().steps() != before;
  }

  // A swap that the random player chooses among all legal ones. False when there is none, or the level is
  // over.
  bool playAnyMove(SeededRand& player) {
    if (level->endGame().isGameFinished()) return false;
    const std::optional<DropsBaseData> move = Bots::playAnything(*level, player);
    return move && swap(move->moveFrom.x, move->moveFrom.y, move->moveTo.x, move->moveTo.y);
  }

  // What stands on the board.
  FieldModel& field() const { return level->field(); }
  CellModel& cell(int x, int y) const { return *field().getCell(x, y); }
  ItemModel* drop(int x, int y) const { return field().getItem(x, y); }
  // In the letters from above; a special drop has a small one, and a colourless drop is "?".
  std::vector<std::string> rows() const {
    std::vector<std::string> rows(static_cast<std::size_t>(field().fieldSizeY));
    for (const CellModel& cell : field().cells())
      rows[static_cast<std::size_t>(cell.y)] += letterOf(cell);
    return rows;
  }

  // What the last move wrote down, in the order in which it played.
  std::vector<ActionData> records() const {
    std::vector<ActionData> all;
    for (const StepRef& step : steps)
      all.insert(all.end(), step->records().begin(), step->records().end());
    return all;
  }
  std::vector<ActionData> records(DropActionType key) const {
    std::vector<ActionData> chosen = records();
    std::erase_if(chosen, [key](const ActionData& record) { return record.key != key; });
    return chosen;
  }

  std::unique_ptr<LevelConfig> config = std::make_unique<LevelConfig>();  // given away by start()
  LevelInfo info;
  Match3EventDispatcher bus;
  MessageLog log{bus};
  MovesLog movesLog{bus};
  std::unique_ptr<Match3Logic> level;
  std::vector<StepRef> steps;  // of the last move
  // What plays the records, if not the plain processor.
  std::function<std::unique_ptr<IActionProcessor>(Match3Logic&)> makeProcessor;

 private:
  // Plays as levels without pictures do, and keeps the steps.
  struct Recorder final : IActionProcessor {
    explicit Recorder(LevelFixture& fixture) : game(fixture), processor(*fixture.level) {}
    void run(const StepRef& step) override {
      game.steps.push_back(step);
      processor.run(step);
    }
    LevelFixture& game;
    ActionProcessor processor;
  };

  static std::vector<int> codesOf(char letter) {
    if (letter == '#') return {40000};
    if (letter == '.') return {traits(ObjectType::DEFAULT).code};
    const std::size_t color = LETTERS.find(letter);
    if (color == 0 || color == std::string_view::npos) return {};
    return {traits(ObjectType::DEFAULT).code, traits(colorFromId(static_cast<int>(color))).code};
  }
  static char letterOf(const CellModel& cell) {
    if (cell.closed) return '#';
    if (!cell.item) return '-';
    if (cell.item->color == ItemColor::NONE) return '?';
    const char letter = LETTERS[static_cast<std::size_t>(idOf(cell.item->color))];
    return cell.item->type == ObjectType::DEFAULT ? letter : static_cast<char>(letter - 'A' + 'a');
  }
};

}  // namespace ravelo
