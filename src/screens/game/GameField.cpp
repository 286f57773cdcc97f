#include "screens/game/GameField.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/facade/RodarAdadodUvidere.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "board/boosters/BoosterManager.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/Framework.h"
#include "engine/settings/Settings.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/turn/EndGameController.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/time/FrameClock.h"
#include "screens/boosters/BoosterPanels.h"
#include "screens/game/AdminInput.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/game/CharactersHUD.h"
#include "screens/game/EveningFair.h"
#include "screens/game/GoalDialogs.h"
#include "screens/game/IngameScorePanelSB.h"
#include "screens/game/OutOfMoves.h"
#include "screens/game/TabletOverSB.h"
#include "screens/game/TargetPanelSB.h"
#include "screens/shop/Shops.h"
#include "screens/tutorial/Tutorial.h"
#include "ui/characters/Character.h"

namespace ravelo {

namespace {

constexpr double OPENING_DELAY = 1, LIVE_DELAY = 3, LIVE_FADE = 2;

}  // namespace

GameField::GameField() : UIContainerSB("ingame_h") {
  soundShow = soundHide = {};
}

GameField::~GameField() = default;

bool GameField::startGame(const LevelInfo& info, const LevelDialogs::Ways& ways) {
  auto config = Userlevels::getLevelConfig(info.level);
  if (!config) return false;
  AnimationsPrimaryStarling::getInstance().show();
  _ways = ways;
  const auto board = getDialogElement<Container>("game_field");
  AnimationsPrimaryStarling::container().setScale(board->scale());  // what flies is as large as on the board
  _bubbleMain = std::make_unique<BubbleMain>(std::move(config), info, *board, *this);
  _ingameScorePanel = std::make_unique<IngameScorePanelSB>(getDialogElement<Container>("score_panel"));
  _targetPanel = TargetPanelSB::create(MC());
  _characters =
      std::make_unique<CharactersHUD>(getDialogElement<Container>("characters"), _bubbleMain->level());
  _tutorial = std::make_unique<Tutorial>(*_bubbleMain, _targetPanel->getTargetForMask(),
                                         _characters->find(Character::CAT));
  _outOfMoves = std::make_unique<OutOfMoves>(*_bubbleMain);
  _boosterPanel = std::make_unique<BoosterPanel>(
      getDialogElement<Container>("booster_panel"),
      [this](std::string_view code) { _bubbleMain->boosters().onBoosterTouch(code); },
      Tutorial::attractionForBooster(info.level));
  for (const auto* part : {"score_panel|level_ribbon", "score_panel|TXT_LEVEL"})
    if (const auto node = getDialogElement(part)) Shops::makeRoomForCoins(*node);
  _panelRise = 0;
  placePanels();
  frames().delayCall(OPENING_DELAY, _bubbleMain->alive([this] {
    _bubbleMain->startCameraPreView(_bubbleMain->alive([this] { showGoal(); }));
  }));
  showPlace(info);
  const int lives = Framework::user().Life();
  RodarAdadodUvidere::instance().newGame(info.level, _bubbleMain->alive(ways.toMap));
  AnalyticsManager::sendFirstLoadComplete();
  showLive(Framework::user().Life() < lives);
  if (Framework::user().Admin()) _adminInput = std::make_unique<AdminInput>(*_bubbleMain);
  return true;
}

// A window may be higher than the layout, which stands in its middle. Both panels keep to the top.
void GameField::placePanels() {
  const double rise = (Settings::SCENE_HEIGHT() - Settings::APP_HEIGHT()) / 2;
  for (const auto& panel : {_ingameScorePanel->root(), _targetPanel->root()})
    if (panel) panel->setY(panel->y() + _panelRise - rise);
  _panelRise = rise;
}

// Behind the board lies the place of the map that the level belongs to. The first is the evening fair. Every
// few levels another evening comes, with its own light, and every other one is seen from the other side.
void GameField::showPlace(const LevelInfo& info) {
  constexpr Color LIGHTS[] = {WHITE, 0xFFC0CC, 0xD0B8FF, 0x8C90E8};
  constexpr int LEVELS = 5;
  const std::string picture = "stage_place_" + std::to_string(info.world);
  if (Framework::assetManager().getTexture(picture)) {
    setPicture("stage", picture);
    setVisible("fair|evening", false);
  }
  const auto evening = static_cast<std::size_t>(std::max(0, info.level - 1) / LEVELS) % std::size(LIGHTS);
  const auto stage = getDialogElement<Image>("stage");
  const auto fair = getDialogElement<Container>("fair");
  if (stage) stage->setColor(LIGHTS[evening]);
  playEveningFair(fair, LIGHTS[evening]);
  if (evening % 2 == 0) return;
  for (const std::shared_ptr<Node>& side : {std::shared_ptr<Node>(stage), std::shared_ptr<Node>(fair)}) {
    if (!side) continue;
    side->setScaleX(-side->scaleX());
    side->setX(Settings::APP_WIDTH() - side->x());
  }
}

void GameField::onResize() {
  UIContainerSB::onResize();
  if (_ingameScorePanel) placePanels();
}

// The player may give up meanwhile.
void GameField::showGoal() {
  const auto& endGame = _bubbleMain->level().endGame();
  if (endGame.isGameFinished()) return;
  _dialogs.push_back(
      PopupManager::showOverLevel<MenuLevelInfoSB>().whenClosed(_tutorial->alive([this, &endGame] {
        if (!endGame.isGameFinished()) _tutorial->showStartLevelChain([this] { _bubbleMain->startGame(); });
      })));
}

// If a life has been taken for the level, the player sees it for a moment.
void GameField::showLive(bool isTaken) {
  const auto live = getDialogElement("live");
  if (!live) return;
  live->setVisible(isTaken);
  frames()
      .tween(*live, LIVE_FADE)
      ->to(Property::ALPHA, 0)
      .delay(LIVE_DELAY)
      .ownedBy(*live)
      .onComplete([&node = *live] { node.setVisible(false); });
}

void GameField::onHide() {
  _adminInput.reset();
  _boosterPanel.reset();
  _outOfMoves.reset();
  _tutorial.reset();
  _characters.reset();
  _bubbleMain.reset();
  if (_ingameScorePanel) _ingameScorePanel->dispose();
  if (_targetPanel) _targetPanel->dispose();
  _ingameScorePanel.reset();
  _targetPanel.reset();
  for (const auto& dialog : std::exchange(_dialogs, {}))
    dialog.close();
}

void GameField::showLevelWon(const LevelEnd& end) {
  LevelDialogs::showWon(end, _ways);
}

void GameField::showLevelLost(const LevelEnd& end) {
  LevelDialogs::showLost(end.level, _ways);
}

void GameField::showOutOfMoves() {
  _outOfMoves->offer();
}

std::shared_ptr<void> GameField::light() {
  return TabletOverSB::getInstance().hold();
}

void GameField::showWinNotice(std::function<void()> onHide) {
  _dialogs.push_back(PopupManager::showOverLevel<MenuInfoWonSB>().whenClosed(std::move(onHide)));
}

std::shared_ptr<Node> GameField::goalIcon(std::string_view name) {
  return _targetPanel ? _targetPanel->getTargetIcon(name) : nullptr;
}

void GameField::showCharactersIn(const std::shared_ptr<Container>& light) {
  if (_characters && light) _characters->stepInto(light);
}

void GameField::showBoosterButtons(bool isVisible) {
  if (const auto panel = getDialogElement("booster_panel")) panel->setVisible(isVisible);
}

void GameField::showBoosterShop(std::string_view code) {
  _dialogs.push_back(Shops::showBoosters(code));
}

void GameField::showFieldHint(int moves) {
  _tutorial->showFieldHint(moves);
}

std::shared_ptr<Node> GameField::movesCounter() {
  return getDialogElement("score_panel|TXT_MOVE");
}

Container& GameField::flightLayer() {
  return AnimationsPrimaryStarling::container();
}

}  // namespace ravelo
