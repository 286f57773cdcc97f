#include "board/scene/EndGameManager.h"

#include <algorithm>

#include "account/facade/RodarAdadodUvidere.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/LevelScreen.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "platform/display/Layer.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double TIMEOUT_SHOW_DIALOG = 2;  // the player looks at the last board

LevelEnd report(const Match3Logic& level, bool isWon) {
  const GameModeBase& mode = level.gameMode();
  // The server and the dialogs know no result without a star.
  const LevelEnd end{.level = level.info().level, .stars = std::max(mode.stars(), 1), .score = mode.score()};
  const bool hasSurrendered = level.endGame().typeEndGame() == EndGameType::SURRENDER;
  RodarAdadodUvidere::instance().endGame(end.level, end.score, end.stars, isWon ? 1 : 0, hasSurrendered);
  return end;
}

}  // namespace

EndGameManager::EndGameManager(BubbleMain& scene) : _scene(scene) {
  scene.level().events().addEventListener<&EndGameManager::onEndGame>(Match3EventType::END_GAME, *this);
}

void EndGameManager::onEndGame(const Match3Event&) {
  _scene.views().floatingWords().setCascade(0);  // no praise for what led to the end
  const EndGameType reason = _scene.level().endGame().typeEndGame();
  if (reason == EndGameType::WIN) return onWin();
  if (reason != EndGameType::LOSE_MOVE) return showLoseDialog();
  Framework::fStarling()->clock().delayCall(TIMEOUT_SHOW_DIALOG, alive([this] { onOutOfMoves(); }));
}

void EndGameManager::onWin() {
  const LevelEnd end = report(_scene.level(), true);
  _scene.views().field().cheer();
  Framework::fStarling()->clock().delayCall(TIMEOUT_SHOW_DIALOG,
                                            alive([this, end] { _scene.screen().showLevelWon(end); }));
}

// A log that is played again knows whether moves were bought.
void EndGameManager::onOutOfMoves() {
  if (!_scene.makeMoveFromLog()) _scene.screen().showOutOfMoves();
}

void EndGameManager::showLoseDialog() {
  _scene.screen().showLevelLost(report(_scene.level(), false));
  SoundManager::stopAll();
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::FAIL_MELODY);
}

Value EndGameManager::getFailData() {
  const GameModeBase* mode = GameModelConfig::gameMode();
  if (!mode) return {};
  const int total = mode->initialCount(), value = mode->remainCount();
  const int collected = std::max(total - value, 0);  // what spreads may be more than there was
  return Value::map({{"code", nameOf(mode->type())},
                     {"value", value},
                     {"soClose", mode->isSoClose()},
                     {"total", total},
                     {"countCollect", collected},
                     {"procentCollect", total > 0 ? static_cast<double>(collected) / total : 0}});
}

}  // namespace ravelo
