#include "board/scene/BubbleMain.h"

#include <utility>

#include "board/actions/ActionViewProcessor.h"
#include "board/input/ToolSwapper.h"
#include "board/scene/DropsHelper.h"
#include "board/scene/PreViewCamera.h"
#include "engine/core/Framework.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "engine/player/UserBoosters.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/turn/EndGameController.h"

namespace ravelo {

BubbleMain::BubbleMain(std::unique_ptr<LevelConfig> config, const LevelInfo& info, Container& parent,
                       GameScreenHooks& screen)
    : _level(GameModelConfig::startLevel(std::move(config), info)),
      _board(parent.addChild(std::make_shared<Container>())),
      _startBoosters(info.startBoosters) {
  auto processor = std::make_unique<ActionViewProcessor>(_level, _views);
  _processor = processor.get();
  _level.init(std::move(processor));
  Userlevels::addLevelToPlayed(info.level);
  _views.build(_level, *_board, screen);
  _preView = std::make_unique<PreViewCamera>(_views.fieldContainer(), _level.config());

  _dropsHelper = std::make_unique<DropsHelper>(*this);
  _views.setDropsHelper(_dropsHelper.get());
  _swapper = std::make_shared<ToolSwapper>(*this);
  resetCursorToDefault();
  _level.events().addEventListener<&BubbleMain::onBeginMove>(Match3EventType::BEGIN_MOVE, *this);
  _level.events().addEventListener<&BubbleMain::onEndMove>(Match3EventType::END_MOVE, *this);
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
  _preView.reset();
  _cursor.dispose();
  _views.setDropsHelper(nullptr);
  _dropsHelper->timerStop();
  GameModelConfig::endLevel();
}

void BubbleMain::startCameraPreView(std::function<void()> onComplete) {
  if (_preView) _preView->play(std::move(onComplete));
}

void BubbleMain::startGame() {
  if (!_processor) return;
  _level.startAutoFalling();
  _level.animator().push(alive([this] { tryPutStartBoosterToField(); }));
}

// One at a time, the last chosen first; the board comes to rest in between.
void BubbleMain::tryPutStartBoosterToField() {
  if (_startBoosters.empty()) return setWeCanMove(true);
  const std::string code = std::move(_startBoosters.back());
  _startBoosters.pop_back();
  putStartBoosterToField(code);
  _level.animator().push(alive([this] { tryPutStartBoosterToField(); }));
}

void BubbleMain::putStartBoosterToField(const std::string& code) {
  struct Row {
    std::string_view code;
    SpecElementVO specials;
  };
  constexpr Row ROWS[] = {{"sb_fly", {ObjectType::FLY, 3}},
                          {"sb_color_bomb", {ObjectType::COLOR_BOMB, 1}},
                          {"sb_paint", {ObjectType::PAINT, 1}}};
  for (const Row& row : ROWS)
    if (row.code == code) _level.addSpecItems({&row.specials, 1});
  UserBoosters::deleteBoosterByName(code);
}

void BubbleMain::resumeLostGame(std::span<const SpecElementVO> specElements) {
  _level.endGame().resetLostStatus(specElements);
  _level.continueGame();
  setWeCanMove(true);
}

void BubbleMain::surrender() {
  _level.endGame().endGame(EndGameType::SURRENDER);
}

void BubbleMain::setWeCanMove(bool canMove) {
  if (_weCanMove == canMove) return;
  _weCanMove = canMove;
  Framework::dispatchEventWith(ApplicationEventType::BOOSTERS_LOCK, !canMove);
  if (canMove)
    _dropsHelper->timerStart();
  else
    _dropsHelper->timerStop();
  Framework::dispatchEventWith(ApplicationEventType::LOCK_GAME_FIELD_GUI, !canMove);
}

void BubbleMain::resetCursorToDefault() {
  _cursor.setTool(_swapper);
  _swapper->reset();
}

void BubbleMain::onBeginMove(const Match3Event&) {
  setWeCanMove(false);
}

void BubbleMain::onEndMove(const Match3Event&) {
  setWeCanMove(true);
  _views.floatingWords().showCascade(_level);
}

}  // namespace ravelo
