#include "screens/game/GameField.h"

#include <string>
#include <utility>

#include "board/scene/BubbleMain.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "engine/locale/Locale.h"
#include "engine/player/FwUser.h"
#include "engine/server/RodarAdadodUvidere.h"
#include "engine/start/Message.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "platform/display/Layer.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/game/GoalDialogs.h"
#include "screens/game/IngameScorePanelSB.h"
#include "screens/game/TargetPanelSB.h"

namespace ravelo {

namespace {

constexpr double OPENING_DELAY = 1, LIVE_DELAY = 3, LIVE_FADE = 2;

std::string tokenOf(std::string_view beginning, LevelType type) {
  return std::string(beginning).append(nameOf(type));
}

}  // namespace

GameField::GameField(Key key) : UIContainerSB(key, "GameField", "ingame_h") {
  soundShow = soundHide = {};
}

GameField::~GameField() = default;

void GameField::startGame(const LevelInfo& info, std::function<void()> whenOver) {
  _whenOver = std::move(whenOver);
  _bubbleMain = std::make_unique<BubbleMain>(Userlevels::getLevelConfig(info.level), info,
                                             *getDialogElement<Container>("game_field"), *this);
  _ingameScorePanel = std::make_unique<IngameScorePanelSB>(getDialogElement<Container>("score_panel"));
  _targetPanel = TargetPanelSB::create(MC());
  GameModelConfig::events().addEventListener<&GameField::onGameEnd>(Match3EventType::END_GAME, *this);
  Framework::fStarling()->clock().delayCall(OPENING_DELAY, _bubbleMain->alive([this] {
    _bubbleMain->startCameraPreView(_bubbleMain->alive([this] { showGoal(); }));
  }));
  RodarAdadodUvidere::instance().newGame(info.level);
  fadeLive();
}

void GameField::showGoal() {
  auto& goal = MenuLevelInfoSB::getInstance();
  goal.dialogData = {.callback = _bubbleMain->alive([this] { _bubbleMain->startGame(); })};
  goal.show();
}

// A life has been taken for the level; the player sees it for a moment.
void GameField::fadeLive() {
  const auto live = getDialogElement("live");
  if (!live) return;
  Framework::fStarling()
      ->clock()
      .tween(*live, LIVE_FADE)
      ->to(Property::ALPHA, 0)
      .delay(LIVE_DELAY)
      .ownedBy(*live)
      .onComplete([&node = *live] { node.setVisible(false); });
}

void GameField::hide(bool fromPopupManager) {
  _bubbleMain.reset();
  if (_ingameScorePanel) _ingameScorePanel->dispose();
  if (_targetPanel) _targetPanel->dispose();
  _ingameScorePanel.reset();
  _targetPanel.reset();
  _whenOver = nullptr;
  MenuLevelInfoSB::getInstance().hide();
  MenuInfoWonSB::getInstance().hide();
  UIContainerSB::hide(fromPopupManager);
}

void GameField::onGameEnd(const Match3Event& event) {
  const GameEnd* end = event.get<GameEnd>();
  const GameModeBase* mode = GameModelConfig::gameMode();
  if (!end || !mode || !_bubbleMain) return;
  const int level = GameModelConfig::levelInfo()->level;
  const auto text = tokenOf(end->win ? "LEVEL_COMPLETE_" : "LEVEL_FAILED_DESCRIPTION_", mode->type());
  RodarAdadodUvidere::instance().endGame(level, mode->score(), mode->stars(), end->win ? 1 : 0, false);
  Message::showMessage(text, Locale::TEx("LEVEL_TITLE", level), end->win ? "BUTTON_NEXT" : "BUTTON_TRY_AGAIN",
                       _bubbleMain->alive([this] {
                         if (const auto whenOver = std::exchange(_whenOver, nullptr)) whenOver();
                       }));
}

void GameField::showWinNotice(std::function<void()> onHide) {
  auto& notice = MenuInfoWonSB::getInstance();
  notice.dialogData = {.callback = std::move(onHide)};
  notice.show();
}

std::shared_ptr<Node> GameField::goalIcon(std::string_view name) {
  return _targetPanel ? _targetPanel->getTargetIcon(name) : nullptr;
}

Container& GameField::flightLayer() {
  return AnimationsPrimaryStarling::container();
}

}  // namespace ravelo
