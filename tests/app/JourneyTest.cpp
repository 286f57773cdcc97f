#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "board/view/FieldView.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "screens/map/MapContainer.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

using Kind = PointerInput::Kind;

// Somebody new, who plays with the mouse and presses whatever leads on. Levels are won after some moves.
class Newcomer {
 public:
  explicit Newcomer(HeadlessGame& game) : _game(game) {}

  void act() {
    _game.turn();
    for (const auto* button : {"btn_play", "btn_next"})
      if (_game.tap(button)) return;
    if (HeadlessGame::openBox() == "WheelDialogSB") return PopupManager::current()->onBack();
    if (GameFacade::model()->state() == GameState::GAME) return play();
    // After the wheel of fortune, and in a new world, the level waits to be pressed.
    const auto level = MapContainer::getInstance().getRoadPoint(Framework::user().Level());
    if (!level || ++_thoughts < PATIENCE) return;
    _thoughts = 0;
    const auto offer = PopupManager::current();
    offer ? offer->onBack() : void(_game.tap(*level));
  }

 private:
  static constexpr int MOVES = 3;
  static constexpr int THINKING_TIME = 20, PATIENCE = 200;  // frames

  static Stage& stage() { return *Framework::stageStarling(); }
  static const FieldView* findBoard(const Container& parent) {
    for (const auto& child : parent.children()) {
      if (const auto* board = dynamic_cast<const FieldView*>(child.get())) return board;
      const auto* group = dynamic_cast<const Container*>(child.get());
      if (const auto* board = group ? findBoard(*group) : nullptr) return board;
    }
    return nullptr;
  }

  void play() {
    auto* level = GameModelConfig::logic();
    const auto* board = findBoard(stage());
    if (!level || !board || !level->animator().isEmptyAnimations() || level->endGame().isGameFinished() ||
        ++_thoughts < THINKING_TIME)
      return;
    _thoughts = 0;
    if (level->gameMode().steps() >= MOVES) return level->endGame().endGame(EndGameType::END_GAME_WIN);

    std::vector<DropsBaseData> moves;
    level->moveHelper().getLegalSwaps(moves);
    if (moves.empty()) return;
    const auto& move = moves[_tries++ % moves.size()];  // the tutorial waits for one of them
    const auto cell = [board](FieldCoord at) { return board->toStage({at.x * 64.0 + 32, at.y * 64.0 + 32}); };
    _game.touch(Kind::DOWN, cell(move.moveFrom));
    _game.touch(Kind::MOVE, cell(move.moveTo));
    _game.touch(Kind::UP, cell(move.moveTo));
  }

  HeadlessGame& _game;
  int _thoughts = 0;
  std::size_t _tries = 0;
};

// From the first launch through the first portal, and back there at the next launch.
TEST(Journey, LeadsANewcomerIntoTheSecondWorld) {
  constexpr int GOAL = 23;
  const auto folder = std::filesystem::temp_directory_path() / ("ravelo_journey_" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);
  ServerProgram server(SHIPPED_CONTENT);
  auto game = std::make_unique<HeadlessGame>(folder, server.address());
  constexpr int MOST_ACTS = 200'000;
  const auto waitFor = [&](auto condition, auto next) {
    for (int act = 0; act < MOST_ACTS && !condition(); ++act)
      next();
    return condition();
  };
  const auto isOnMap = [] {
    const auto point = MapContainer::getInstance().getRoadPoint(GOAL);
    return point && point->stage() && point->toStage({0, 0}).y > 0 && point->toStage({0, 0}).y < 720;
  };
  ASSERT_TRUE(waitFor([] { return Framework::applicationIsReady(); }, [&] { game->turn(); }));

  Newcomer player(*game);
  ASSERT_TRUE(waitFor([&] { return Framework::user().Level() == GOAL && isOnMap(); }, [&] { player.act(); }))
      << Debug::getAllLog("\n");
  EXPECT_EQ(Framework::user().currentWorld(), 2);

  game.reset();
  game = std::make_unique<HeadlessGame>(folder, server.address());
  EXPECT_TRUE(waitFor([&] { return Framework::applicationIsReady() && isOnMap(); }, [&] { game->turn(); }));
}

}  // namespace
}  // namespace ravelo
