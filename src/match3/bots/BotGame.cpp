#include "match3/bots/BotGame.h"

#include <algorithm>
#include <cstdlib>

#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3Debug.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/mixes/MixMaker.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/GameCommunicator.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

FieldCoord coordOf(const Value& pair) {
  return {pair[0].toInt(), pair[1].toInt()};
}

bool areNeighbors(FieldCoord one, FieldCoord other) {
  return std::abs(one.x - other.x) + std::abs(one.y - other.y) == 1;
}

// FNV-1a over whole numbers.
class Checksum {
 public:
  void add(std::int64_t number) {
    for (int i = 0; i < 8; ++i, number >>= 8)
      _sum = (_sum ^ static_cast<std::uint8_t>(number)) * 0x100000001b3;
  }
  std::uint64_t sum() const { return _sum; }

 private:
  std::uint64_t _sum = 0xcbf29ce484222325;
};

}  // namespace

BotGame::BotGame(const Value& level, std::uint32_t seed) : _random(seed) {
  _events.addEventListener<&BotGame::onMessage>(Match3EventType::DEBUG_MESSAGE, *this);
  std::unique_ptr<LevelConfig> config = LevelConfigFactory::createFromObject(level, _events);
  if (!config) return;
  _level = std::make_unique<Match3Logic>(std::move(config), LevelInfo(level), _events, _movesLog,
                                         SeedSource{.strongRandomSeed = seed});
  _level->init();
  _level->startAutoFalling();
}

BotGame::~BotGame() = default;

void BotGame::onMessage(const Match3Event& event) {
  const DebugMessage& line = *event.get<DebugMessage>();
  if (line.type == Match3Debug::ERROR_MESSAGE) _errors.emplace_back(line.message);
}

// Playing.

bool BotGame::isOver() const {
  return _level->endGame().isGameFinished();
}

GameResult BotGame::play(Bot bot) {
  while (!isOver() && playMove(bot)) {
  }
  return result();
}

bool BotGame::playMove(Bot bot) {
  const std::optional<DropsBaseData> move = bot(*_level, _random);
  const int steps = _level->gameMode().steps();
  return move && swap(move->moveFrom, move->moveTo) && _level->gameMode().steps() > steps;
}

bool BotGame::swap(FieldCoord from, FieldCoord to) {
  const FieldModel& field = _level->field();
  const auto isMovable = [&field](FieldCoord coord) {
    return field.activeBoardArea.isCoordinateActive(coord.x, coord.y) &&
           field.getCell(coord)->isEnabledForMoveFrom();
  };
  if (!areNeighbors(from, to) || !isMovable(from) || !isMovable(to) || !field.canSwap(from, to)) return false;
  _level->makeSwap(*field.getCell(from)->item, *field.getCell(to)->item);
  return true;
}

bool BotGame::playLogged(const Value& action) {
  if (action["action"].text() == "booster") return useBooster(action);
  return swap(coordOf(action["from"]), coordOf(action["to"]));
}

bool BotGame::useBooster(const Value& action) {
  const FieldCoord to = coordOf(action["to"]);
  if (!_level->field().isOnBoard(to.x, to.y)) return false;
  if (action["type"].text() != "gb_swap") {
    _level->useBooster(to.x, to.y, boosterTypeByName(action["type"].text()));
    return true;
  }
  // The booster that swaps two drops for free. Old logs don't know the first one.
  const FieldCoord from = coordOf(action["from"]);
  FieldModel& field = _level->field();
  if (!action["from"].isList() || !areNeighbors(from, to) || !field.canSwap(from, to)) return false;
  CellModel &first = *field.getCell(from), &second = *field.getCell(to);
  const StepRef step = _level->steps().makeStep();
  _level->communicator().onSwap(*first.item, *second.item, *step);
  _level->animator().addAnimationEvent(step);
  field.swap(first, second);
  _level->beginMoveLifeCycle();
  return true;
}

// What others ask.

GameResult BotGame::result() const {
  const GameModeBase& mode = _level->gameMode();
  GameResult result{.end = _level->endGame().typeEndGame(), .score = mode.score()};
  result.movesLeft = std::max(mode.movesLimit() - mode.steps(), 0);
  if (result.isWon()) result.stars = std::max(mode.stars(), 1);

  Checksum checksum;
  for (const CellModel& cell : _level->field().cells()) {
    checksum.add(cell.closed + 2 * cell.flooded);
    for (int place = 0; place < cell.stackSize(); ++place) {
      const BaseModel& object = *cell.stackAt(place);
      checksum.add(object.traits().code);
      checksum.add(idOf(object.color));
      checksum.add(object.lives);
    }
  }
  checksum.add(mode.steps());
  checksum.add(mode.score());
  result.checksum = checksum.sum();
  return result;
}

bool BotGame::canShow(const ShownMove& move) const {
  const FieldModel& field = _level->field();
  const auto drop = [&field](FieldCoord coord) -> const ItemModel* {
    return field.activeBoardArea.isCoordinateActive(coord.x, coord.y) ? field.getCell(coord)->item : nullptr;
  };
  if (!drop(move.from) || !drop(move.to) || !field.canSwap(move.from, move.to)) return false;
  if (move.cells.size() == 2)
    return MixMaker::getMix(drop(move.from)->type, drop(move.to)->type) != MixType::NONE;
  // The moved drop goes where the match has its gap.
  return std::all_of(move.cells.begin(), move.cells.end(), [&](FieldCoord cell) {
    return areNeighbors(cell, move.from) || (drop(cell) && drop(cell)->color == drop(move.from)->color);
  });
}

}  // namespace ravelo
