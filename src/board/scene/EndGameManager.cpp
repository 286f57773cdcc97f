#include "board/scene/EndGameManager.h"

#include <algorithm>

#include "account/facade/RodarAdadodUvidere.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/Foresight.h"
#include "board/scene/LevelScreen.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/LevelShadow.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double TIMEOUT_SHOW_DIALOG = 2;  // the player looks at the last board

// `ended` is the level where it has come to its end.
LevelEnd report(Match3Logic& ended, bool isWon) {
  const GameModeBase& mode = ended.gameMode();
  // The server and the dialogs know no result without a star.
  const LevelEnd end{.level = ended.info().level, .stars = std::max(mode.stars(), 1), .score = mode.score()};
  const bool hasSurrendered = ended.endGame().typeEndGame() == EndGameType::END_GAME_SURRENDER;
  RodarAdadodUvidere::instance().endGame(end.level, end.score, end.stars, isWon ? 1 : 0, hasSurrendered,
                                         &ended);
  return end;
}

}  // namespace

EndGameManager::EndGameManager(BubbleMain& scene) : _scene(scene) {
  auto& events = scene.level().events();
  for (const auto type : {Match3EventType::DO_MOVE, Match3EventType::BEGIN_MOVE})
    events.addEventListener<&EndGameManager::onAction>(type, *this);
  events.addEventListener<&EndGameManager::onGameWin>(Match3EventType::ON_GAME_WIN, *this);
  events.addEventListener<&EndGameManager::onEndGame>(Match3EventType::END_GAME, *this);
}

EndGameManager::~EndGameManager() = default;

// Winning.

void EndGameManager::begin() {
  if (GameModelConfig::isTestLevel()) return;
  _foresight =
      std::make_unique<Foresight>(_scene.level(), [this](LevelShadow& shadow) { reportWin(shadow.level()); });
}

void EndGameManager::onAction(const Match3Event&) {
  if (_foresight) _foresight->follow();
}

// What was won by hand is no win for the shadow: its finale is played first.
void EndGameManager::onGameWin(const Match3Event&) {
  _scene.setWeCanMove(false);
  if (_win || !_foresight) return;
  LevelShadow& shadow = _foresight->shadow();
  if (shadow.isWon()) reportWin(shadow.level());
}

void EndGameManager::reportWin(Match3Logic& ended) {
  const GameFieldData& board = _scene.level().gdata();
  ended.gdata().usedBoosters = board.usedBoosters;
  ended.gdata().buyedMoves = board.buyedMoves;
  _win = report(ended, true);
}

// The end.

void EndGameManager::onEndGame(const Match3Event&) {
  _scene.views().floatingWords().setCascade(0);  // no praise for what led to the end
  const EndGameType reason = _scene.level().endGame().typeEndGame();
  FrameClock& clock = frames();
  if (reason == EndGameType::END_GAME_WIN) {
    if (!_win) reportWin(_scene.level());
    _scene.views().field().cheer();
    clock.delayCall(TIMEOUT_SHOW_DIALOG, alive([this] { _scene.screen().showLevelWon(*_win); }));
  } else if (reason == EndGameType::END_GAME_LOSE_MOVE) {
    clock.delayCall(TIMEOUT_SHOW_DIALOG, alive([this] { onOutOfMoves(); }));
  } else {
    showLoseDialog();
  }
}

// A log that is played again knows whether moves were bought.
void EndGameManager::onOutOfMoves() {
  if (!_scene.makeMoveFromLog()) _scene.screen().showOutOfMoves();
}

void EndGameManager::showLoseDialog() {
  _scene.setWeCanMove(false);  // who leaves needs no hints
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
