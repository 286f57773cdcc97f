#include "match3/modes/GameModeBase.h"

#include <algorithm>
#include <limits>

#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/matching/DropsComboData.h"
#include "match3/modes/StoneBehavior.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {
constexpr int OBSTACLE_WEIGHT = 50;
}

GameModeBase::GameModeBase(Match3Logic& level)
    : _level(level), _variant(level.config().levelVariant), _moves(_variant.movesLimit) {
  level.communicator().addListener(*this);
  if (level.config().maxNumStoneOnScreen > 0) {
    _stoneBehavior = std::make_unique<StoneBehavior>(level);
    level.communicator().addListener(*_stoneBehavior);
  }
  Match3EventDispatcher& events = level.events();
  constexpr int PRIORITY = Match3EventDispatcher::MODE_PRIORITY;
  events.addEventListener<&GameModeBase::onAddScore>(Match3EventType::ADD_SCORE, *this, PRIORITY);
  events.addEventListener<&GameModeBase::onFieldInitCompleted>(Match3EventType::FIELD_INIT_COMPLETED, *this,
                                                               PRIORITY);
  events.addEventListener<&GameModeBase::onEndGame>(Match3EventType::END_GAME, *this, PRIORITY);
}

GameModeBase::~GameModeBase() = default;

// Moves and score.

int GameModeBase::movesLimit() const {
  return _variant.movesLimit;
}

void GameModeBase::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {
  --_moves;
  ++_steps;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_MOVES);
  _level.events().dispatchEventWith(Match3EventType::ON_SUCCESSFUL_SWITCH);
}

void GameModeBase::addMoves(int count, std::function<void()> callback) {
  _moves += count;
  _level.events().dispatchEventWith(Match3EventType::UPDATE_MOVES, MovesChange{std::move(callback)});
  _level.events().dispatchEventWith(Match3EventType::UPDATE_SCORE);
}

void GameModeBase::onAddScore(const Match3Event& event) {
  // A level of few colours can cascade until the score runs over.
  constexpr std::int64_t MOST = std::numeric_limits<int>::max();
  if (const int* points = event.get<int>())
    _score = static_cast<int>(std::min(std::int64_t{_score} + *points, MOST));
  _level.events().dispatchEventWith(Match3EventType::UPDATE_SCORE);
}

int GameModeBase::stars() const {
  const auto& targets = _variant.scoreTargets;
  const auto missed =
      std::find_if(targets.begin(), targets.end(), [this](int target) { return _score < target; });
  return static_cast<int>(missed - targets.begin());
}

// The goal.

int GameModeBase::targetCount() const {
  return _variant.scoreTargets.front();
}

void GameModeBase::beginGame() {
  _startTargetPoints = calcTargetPoints();
}

void GameModeBase::endGame() {
  _finishTargetPoints = calcTargetPoints();
}

// The lives of each goal object and of the blockers that lie over it.
int GameModeBase::calcTargetPoints() const {
  if (_targetsRootType.empty()) return 0;
  const auto isGoal = [this](const BaseModel& model) {
    return std::find(_targetsRootType.begin(), _targetsRootType.end(), model.traits().rootType) !=
           _targetsRootType.end();
  };
  int points = 0;
  for (const CellModel& cell : _level.field().cells()) {
    int place = cell.stackSize() - 1;
    while (place >= 0 && !isGoal(*cell.stackAt(place)))
      --place;
    if (place < 0) continue;
    if (cell.stackAt(place)->traits().destructible) points += cell.stackAt(place)->lives;
    while (--place >= 0)
      if (!cell.stackAt(place)->isDrop()) points += cell.stackAt(place)->lives;
  }
  return points;
}

double GameModeBase::targetPercent() const {
  // The order of the arguments lets "not a number" through.
  return 1 - std::min(static_cast<double>(_finishTargetPoints) / _startTargetPoints, 1.0);
}

bool GameModeBase::isSoClose() const {
  const LevelConfig& config = _level.config();
  return !isWin() &&
         (targetValue() <= config.soCloseTargetValue || targetPercent() >= config.soCloseTargetPercent);
}

// What hints and fire-flies ask.

bool GameModeBase::hasRandomBlocker(const CellModel& cell) {
  return cell.blocked || cell.antimove || (cell.item && cell.item->type == ObjectType::STONE);
}

int GameModeBase::weighObstacles(const DropsBaseData& move) const {
  const FieldModel& field = _level.field();
  CellSet seen(field.fieldSizeX * field.fieldSizeY);
  for (const int cell : move.cells)
    seen.add(cell);

  int weight = 0;
  for (const int index : move.cells) {
    const CellModel& cell = field.cellAt(index);
    if (!cell.isEmpty() && hasRandomBlocker(cell)) weight += OBSTACLE_WEIGHT;
    for (const Direction side : {Direction::RIGHT, Direction::DOWN, Direction::LEFT, Direction::UP}) {
      const CellModel* beside = field.getCell(cell.x + dx(side), cell.y + dy(side));
      if (!beside || seen.has(beside->index)) continue;
      seen.add(beside->index);
      if (beside->isEmpty()) continue;
      for (int place = 0; place < beside->stackSize(); ++place)
        if (beside->stackAt(place)->traits().matchingSplashTaker) weight += OBSTACLE_WEIGHT;
    }
  }
  return weight;
}

}  // namespace ravelo
