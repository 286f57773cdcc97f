#include "board/scene/BubbleMain.h"

#include <algorithm>
#include <utility>

#include "account/boosters/UserBoosters.h"
#include "account/levels/Userlevels.h"
#include "board/actions/ActionBase.h"
#include "board/actions/ActionViewProcessor.h"
#include "board/boosters/BoosterManager.h"
#include "board/input/ToolSwapper.h"
#include "board/scene/DropsHelper.h"
#include "board/scene/EndGameManager.h"
#include "board/scene/LevelScreen.h"
#include "board/scene/PreViewCamera.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/log/MovesReplay.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr double LOG_STEP_SECONDS = 1;
constexpr double LONGEST_SHOW = 60;  // seconds; some boards never come to rest

}  // namespace

BubbleMain::BubbleMain(std::unique_ptr<LevelConfig> config, const LevelInfo& info, Container& parent,
                       LevelScreen& screen)
    : _level(GameModelConfig::startLevel(std::move(config), info)),
      _screen(screen),
      _board(parent.addChild(std::make_shared<Container>())) {
  auto processor = std::make_unique<ActionViewProcessor>(_level, _views);
  _processor = processor.get();
  _level.init(std::move(processor));
  Userlevels::addLevelToPlayed(info.level);
  _views.build(_level, *_board, screen);
  _preView = std::make_unique<PreViewCamera>(_views.fieldContainer(), _level.config());

  _dropsHelper = std::make_unique<DropsHelper>(*this);
  _swapper = std::make_shared<ToolSwapper>(*this);
  resetCursorToDefault();
  _boosters = std::make_unique<BoosterManager>(*this);
  _endGameManager = std::make_unique<EndGameManager>(*this);
  auto& events = _level.events();
  events.addEventListener<&BubbleMain::onBeginMove>(Match3EventType::BEGIN_MOVE, *this);
  events.addEventListener<&BubbleMain::onEndMove>(Match3EventType::END_MOVE, *this);
  events.addEventListener<&BubbleMain::onRightMoveEnd>(Match3EventType::RIGHT_MOVE_END, *this);
  events.addEventListener<&BubbleMain::onEndGame>(Match3EventType::END_GAME, *this);
  // Also when the whole game is closed: then the level goes before its screen.
  _board->addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener(&BubbleMain::end));
}

BubbleMain::~BubbleMain() {
  end();
  _board->removeFromParent(true);
}

void BubbleMain::end() {
  if (!_processor) return;
  std::exchange(_processor, nullptr)->stop();
  silence();
  _endGameManager->silence();
  _preView.reset();
  _boosters->letGo();
  _cursor.dispose();
  _dropsHelper->timerStop();
  GameModelConfig::endLevel();
  GameModelConfig::isTestLevel() = false;
}

void BubbleMain::startCameraPreView(std::function<void()> onComplete) {
  if (_preView) _preView->play(std::move(onComplete));
}

void BubbleMain::startGame() {
  if (!_processor) return;
  _preView->comeBack(alive([this] {
    if (_level.endGame().isGameFinished()) return;  // the player has given up before it began
    _endGameManager->begin();
    _level.startAutoFalling();
    _level.putStartBoosters(alive([this](const std::string& code) { onStartBooster(code); }));
  }));
}

void BubbleMain::onStartBooster(const std::string& code) {
  if (code.empty()) return waitForUserMove();
  if (!GameModelConfig::isTestLevel()) UserBoosters::deleteBoosterByName(code);
}

void BubbleMain::waitForUserMove() {
  setWeCanMove(true);
  _screen.showFieldHint(0);
}

// The end of the level.

void BubbleMain::resumeLostGame(std::span<const SpecElementVO> specElements) {
  if (!_processor) return;
  stopWaiting();
  _level.endGame().resetLostStatus(specElements);
  _level.continueGame();
  openWhenIdle();
}

// A shuffle may be playing, or the specials that came with the moves.
void BubbleMain::openWhenIdle() {
  _level.animator().push(alive([this] {
    if (!_level.endGame().isGameFinished()) setWeCanMove(true);
  }));
}

bool BubbleMain::isOver() const {
  return _level.endGame().isGameFinished() || _endGameManager->isWon();
}

void BubbleMain::surrender() {
  if (isOver()) return skipShow();
  _boosters->destroy();
  _level.endGame().endGame(EndGameType::END_GAME_SURRENDER);
}

void BubbleMain::skipShow() {
  stopWaiting();
  if (_processor) _processor->skip();
}

void BubbleMain::setMovesTo(int moves) {
  _level.gameMode().setMoves(moves);
  _level.events().dispatchEventWith(Match3EventType::UPDATE_MOVES,
                                    MovesChange{.callback = {}, .cheat = true});
}

void BubbleMain::makeWin() {
  _boosters->destroy();
  _level.gameMode().setScore(_level.config().levelVariant.scoreTargets.front());
  _level.endGame().endGame(EndGameType::END_GAME_WIN);
}

// Whose turn it is.

void BubbleMain::setWeCanMove(bool canMove) {
  if (_weCanMove == canMove) return;
  _weCanMove = canMove;
  Framework::dispatchEventWith(ApplicationEventType::BOOSTERS_LOCK, !canMove);
  FrameClock& clock = frames();
  if (canMove) {
    // After a show that was cut short the whole board is drawn anew.
    if (!_processor || !_processor->isSkipping()) _views.field().restoreMissing();
    _dropsHelper->timerStart();
    _views.enableFlow();
    if (_level.movesLog().hasNextActionInRunLog())
      _moveFromLog = clock.delayCall(LOG_STEP_SECONDS, alive([this] { makeMoveFromLog(); }));
  } else {
    _dropsHelper->timerStop();
    _views.disableFlow();
    if (_moveFromLog) clock.remove(std::exchange(_moveFromLog, nullptr));
  }
  Framework::dispatchEventWith(ApplicationEventType::LOCK_GAME_FIELD_GUI, !canMove);
}

bool BubbleMain::makeMoveFromLog() {
  MovesLog& log = _level.movesLog();
  if (!log.hasNextActionInRunLog()) return false;
  const bool wasOutOfMoves = _level.endGame().isGameFinished();
  if (MovesReplay::play(_level, log.nextActionFromRunLog())) {
    if (wasOutOfMoves) openWhenIdle();
    return true;
  }
  Debug::error("The moves log does not fit the board");
  log.clearRunLog();
  return false;
}

void BubbleMain::resetCursorToDefault() {
  _cursor.setTool(_swapper);
  _swapper->reset();
}

void BubbleMain::onBeginMove(const Match3Event&) {
  setWeCanMove(false);
  const double seconds = LONGEST_SHOW / std::min(ActionBase::speedFactor(), 1.0);
  if (!_skipShow) _skipShow = frames().delayCall(seconds, alive([this] { skipShow(); }));
}

void BubbleMain::stopWaiting() {
  if (_skipShow) frames().remove(std::exchange(_skipShow, nullptr));
}

void BubbleMain::onEndGame(const Match3Event&) {
  stopWaiting();
}

void BubbleMain::onEndMove(const Match3Event&) {
  stopWaiting();
  setWeCanMove(true);
  _views.floatingWords().showCascade(_level);
}

void BubbleMain::onRightMoveEnd(const Match3Event&) {
  _screen.showFieldHint(_level.gameMode().steps());
}

}  // namespace ravelo
