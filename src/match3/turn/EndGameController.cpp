#include "match3/turn/EndGameController.h"

#include "match3/actions/ActionAnimator.h"
#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/log/MovesLog.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameCascade.h"
#include "match3/turn/ShuffleController.h"

namespace ravelo {

void EndGameController::checkConditions() {
  const GameModeBase& mode = _level.gameMode();
  if (mode.isWin())
    endGame(EndGameType::END_GAME_WIN);
  else if (mode.isLost())
    endGame(EndGameType::END_GAME_LOSE_MOVE);
  else if (!_level.moveHelper().hasPossibleComboOrMix())
    _level.shuffle().run();
}

void EndGameController::endGame(EndGameType type) {
  if (isGameFinished() || !_level.isLoaded()) return;
  _type = type;
  if (type != EndGameType::END_GAME_WIN) return announce();
  // The end of a cascade is announced once it has played, without pictures too.
  _level.animator().perform([this] {
    if (_level.gameMode().hasMove() || _level.field().hasActivated())
      startCascade();
    else
      announce();
    _level.events().dispatchEventWith(Match3EventType::ON_GAME_WIN);
  });
}

void EndGameController::startCascade() {
  const StepRef notice = _level.steps().makeStep();
  ActionDataFactories::makeAutoComplete(*notice);
  _level.animator().addAnimationEvent(notice);
  _level.animator().push([this] { _cascade.start([this] { announce(); }); });
  _level.events().dispatchEventWith(Match3EventType::AUTOCOMPLETE);
}

void EndGameController::announce() {
  _level.events().dispatchEventWith(Match3EventType::END_GAME,
                                    GameEnd{_type == EndGameType::END_GAME_WIN, _type});
}

void EndGameController::resetLostStatus(std::span<const SpecElementVO> specElements) {
  _type = EndGameType::NONE;
  _level.movesLog().pushBoughtMoves(_level.gameMode().movesLeft(), specElements);
  if (!specElements.empty()) _level.addSpecItems(specElements);
}

}  // namespace ravelo
