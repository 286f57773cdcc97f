#include "match3/turn/EndGameController.h"

#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameCascade.h"
#include "match3/turn/ShuffleController.h"

namespace ravelo {

void EndGameController::checkConditions() {
  if (_level.gameMode().isWin()) return endGame(EndGameType::WIN);
  if (_level.gameMode().isLost()) return endGame(EndGameType::LOSE_MOVE);
  if (!_level.moveHelper().hasPossibleComboOrMix()) _level.shuffle().run();
}

void EndGameController::endGame(EndGameType type) {
  if (isGameFinished()) return;
  _type = type;
  announce();
}

void EndGameController::resetLostStatus(std::span<const SpecElementVO>) {
  _type = EndGameType::NONE;
}

void EndGameController::announce() {
  _level.events().dispatchEventWith(Match3EventType::END_GAME, GameEnd{_type == EndGameType::WIN, _type});
}

}  // namespace ravelo
