#include "match3/turn/EndGameCascade.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "match3/actions/ActionAnimator.h"
#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/catalogue/Scores.h"
#include "match3/matching/DropsMatcher.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {
constexpr int MAX_PORTIONS = 20;  // hardly any cascade has more than ten
constexpr int MAX_MOVES_IN_PORTION = 1000;
}  // namespace

void EndGameCascade::start(std::function<void()> onComplete) {
  _level.matcher().nCascade = _level.matcher().nEndCascade = 1;
  _onComplete = std::move(onComplete);
  _portions = 0;
  finish();
}

void EndGameCascade::finish() {
  const int moves = _level.gameMode().movesLeft();
  const bool goesOn = ++_portions <= MAX_PORTIONS;
  if (goesOn && _level.field().hasActivated()) {
    play(blowActivatedInField());
  } else if (goesOn && moves > 0) {
    play(addStripesPortion(std::min(moves, MAX_MOVES_IN_PORTION)));
  } else {
    _onComplete();
  }
}

// The decision about the next portion runs once this one has played, and before the look at the board that
// the portion itself has left waiting: newer calls come first.
void EndGameCascade::play(ActionRun portion) {
  _level.beginMoveLifeCycle(std::move(portion));
  _level.animator().push([this] { finish(); });
}

// They go off one after another.
ActionRun EndGameCascade::blowActivatedInField() {
  const StepRef step = _level.steps().makeStep();
  FieldModel& field = _level.field();
  int delay = 0;
  field.forEachActiveCell([&](const CellModel& cell) {
    if (!cell.item || !cell.item->canBeActivated()) return;
    ActionDataFactories::makeSilentTransform(
        field.transformDrop(*cell.item, ObjectType::NONE, ItemColor::NONE, ++delay), *step);
  });
  return {step};
}

// A move that finds no drop to change is worth as much.
ActionRun EndGameCascade::addStripesPortion(int moves) {
  std::vector<ItemModel*> candidates;
  _level.field().forEachActiveCell([&](const CellModel& cell) {
    if (cell.isEnabledForTransform()) candidates.push_back(cell.item);
  });
  ActionRun steps;
  for (int i = 0; i < moves; ++i) {
    const StepRef step = steps.emplace_back(_level.steps().makeStep());
    if (candidates.empty()) {
      ActionDataFactories::makeAddMoves(1, *step, Scores::SCORE_FOR_MOVE);
      continue;
    }
    const ObjectType stripe = ItemType::getRandType(ObjectType::STRIPE, _random);
    const ItemModel& drop = **VectorUtils::randomPop(candidates, _random);
    ActionDataFactories::makeTransform(_level.field().transformDrop(drop, stripe, ItemColor::NONE, i + 1),
                                       *step, Scores::SCORE_FOR_MOVE);
    ActionDataFactories::makeAddMoves(1, *step);
  }
  return steps;
}

}  // namespace ravelo
