#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Folders.h"
#include "account/player/FwUser.h"
#include "board/boosters/BoosterManager.h"
#include "board/input/ToolSwapper.h"
#include "board/scene/BubbleMain.h"
#include "board/scene/EndGameManager.h"
#include "board/scene/LevelScreen.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/loop/Device.h"
#include "server/Content.h"

namespace ravelo {

// A level that changes only with its tests: all five colours on 7 by 7 cells, from column 1 and row 17 on.
inline Value ownLevel() {
  return Content::readLevel(inProject("tests/content/levels/1.json"))["settings"];
}
inline Value shippedLevel(int number) {
  return Content::readLevel(inProject("content/levels/" + std::to_string(number) + ".json"))["settings"];
}

// Gives the player three of each booster.
inline void own(std::initializer_list<std::string_view> boosters) {
  Value items = Value::list();
  for (const std::string_view code : boosters)
    items.push(Value::map({{"id", static_cast<int>(items.size()) + 1}, {"subcode", code}, {"amount", 3}}));
  Framework::user().items().parse(items);
}

// A level in its scene, with a player who has a mouse or a finger.
class ScenePlayer : public LevelScreen, public Lifetime {
 public:
  ScenePlayer(Device& device, const Value& level, std::uint32_t seed,
              std::vector<std::string> startBoosters = {})
      : _device(device) {
    device.topLayer().stop();  // no server answers, and boxes would stand in the way
    GameModelConfig::strongRandomSeed() = seed;
    auto& events = GameModelConfig::events();
    events.addEventListener<&ScenePlayer::onEnd>(Match3EventType::END_GAME, *this);
    events.addEventListener<&ScenePlayer::onWrongTap>(Match3EventType::WRONG_TAP, *this);
    screen = Framework::stageStarling()->addChild(std::make_shared<Container>());
    _overlay = screen->addChild(std::make_shared<Container>());
    _overlay->setTouchable(false);
    const auto place = screen->addChildAt(std::make_shared<Container>(), 0);
    place->setPosition(352, 72);
    LevelInfo info(level);
    if (!startBoosters.empty()) info.startBoosters = std::move(startBoosters);
    scene = std::make_unique<BubbleMain>(LevelConfigFactory::createFromObject(level, events), info, *place,
                                         *this);
    scene->startCameraPreView(alive([this] { scene->startGame(); }));
  }
  ~ScenePlayer() override { screen->removeFromParent(true); }

  // False when it does not come within three minutes.
  bool waitForMove() {
    for (int turn = 0; !isOver && !scene->weCanMove(); ++turn) {
      if (turn > 180 * Device::FRAMES_PER_SECOND) return false;
      _device.turn();
    }
    return true;
  }
  void mouse(PointerInput::Kind kind, FieldCoord cell, Point beside = {}) {
    const Point place = scene->views().field().toStage(centerOf(cell) + beside);
    _device.touches().push({.kind = kind, .position = place, .finger = finger});
    _device.turn();
  }
  void press(FieldCoord cell) {
    mouse(PointerInput::Kind::DOWN, cell);
    mouse(PointerInput::Kind::UP, cell);
  }
  void swipe(FieldCoord from, FieldCoord to) {
    mouse(PointerInput::Kind::DOWN, from);
    mouse(PointerInput::Kind::MOVE, from, Point{(to.x - from.x) * 34., (to.y - from.y) * 34.});
    mouse(PointerInput::Kind::UP, to);
  }
  // Takes the booster in hand and taps the cells.
  void use(std::string_view booster, std::initializer_list<FieldCoord> cells) {
    scene->boosters().onBoosterTouch(booster);
    for (const FieldCoord cell : cells)
      tap(cell);
  }
  void tap(FieldCoord cell) {
    if (finger == PointerInput::MOUSE) mouse(PointerInput::Kind::MOVE, cell);
    press(cell);
  }
  void playBestMove() {
    const auto move = scene->level().moveHelper().getBestPossibleMove();
    ASSERT_TRUE(move);
    swipe(move->moveFrom, move->moveTo);
  }
  void endNow(EndGameType reason) { scene->level().endGame().endGame(reason); }
  std::size_t count(ObjectType type) { return scene->level().field().getActiveItems(type).size(); }
  std::optional<FieldCoord> selected() {
    return std::static_pointer_cast<ToolSwapper>(scene->cursor().tool())->selected();
  }

  void showWinNotice(std::function<void()> onHide) override { frames().delayCall(1, std::move(onHide)); }
  std::shared_ptr<Node> goalIcon(std::string_view) override { return nullptr; }
  Container& flightLayer() override { return *_overlay; }

  // What the player is told at the end: "won", "lost", "out of moves".
  void showLevelWon(const LevelEnd& end) override { tell("won", end); }
  void showLevelLost(const LevelEnd& end) override { tell("lost", end); }
  void showOutOfMoves() override { told.push_back("out of moves"); }
  void showBoosterShop(std::string_view code) override { told.push_back(std::string(code)); }

  std::shared_ptr<Container> screen;
  std::unique_ptr<BubbleMain> scene;
  std::int64_t finger = PointerInput::MOUSE;
  bool isOver = false;
  int wrongTaps = 0;
  std::vector<std::string> told;

 private:
  void onEnd(const Match3Event&) { isOver = true; }
  void onWrongTap(const Match3Event&) { ++wrongTaps; }
  void tell(const std::string& word, const LevelEnd& end) {
    told.push_back(word + " with " + std::to_string(end.stars));
  }

  Device& _device;
  std::shared_ptr<Container> _overlay;
};

// Board, goal and score.
inline std::string stateOf(const Match3Logic& level) {
  std::string text;
  for (const CellModel& cell : level.field().cells()) {
    if (cell.x == 0) text += '\n';
    if (cell.item) text.append(nameOf(cell.item->color)).append(" ").append(nameOf(cell.item->type));
    for (const BlockerModel* blocker : cell.blockers)
      text.append("+").append(nameOf(blocker->type));
    text += '|';
  }
  const GameModeBase& mode = level.gameMode();
  return text + "\nscore " + std::to_string(mode.score()) + ", moves " + std::to_string(mode.movesLeft()) +
         ", goal " + std::to_string(mode.currentCount()) + " " +
         std::string(nameOf(level.endGame().typeEndGame()));
}

}  // namespace ravelo
