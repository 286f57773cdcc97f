#include "match3/bots/BotGame.h"

#include <algorithm>

#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3Debug.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesReplay.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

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
  _level->putStartBoosters([](const std::string&) {});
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
  return MovesReplay::swap(*_level, from, to);
}

bool BotGame::playLogged(const Value& action) {
  return MovesReplay::play(*_level, action);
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

}  // namespace ravelo
