#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "BadServer.h"
#include "HeadlessGame.h"
#include "InstalledFiles.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "board/view/FieldView.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"
#include "server/GameClient.h"

namespace ravelo {
namespace {

using Kind = PointerInput::Kind;
using Manner = BadServer::Manner;

// Somebody who presses anything at any time, and now and then makes a move.
class Newcomer : public Lifetime {
 public:
  Newcomer(HeadlessGame& game, SeededRand& random) : _game(game), _random(random) {
    Framework::addEventListener(FwEventType::DIALOG_SHOW_EVENT, listener([this](const Event& event) {
                                  const auto name = event.data.toText();
                                  if (!name.starts_with("MenuMessage") && name != "MenuConnectionProblemSB")
                                    ++news;
                                }));
  }

  void act() {
    switch (_random.nextInt(16)) {
      case 0:
        return press(Key::BACK);
      case 1:
      case 2:
        return press(_random.nextInt(2) ? Key::ENTER : Key::SPACE);
      case 3:
        return touch(anyOf({Kind::DOWN, Kind::MOVE, Kind::UP, Kind::CANCEL, Kind::WHEEL}));
      case 4:
        return _game.device->setActive(_random.nextInt(4) != 0);
      case 5:
        return _game.device->resize(700 + number(900), 400 + number(600));
      case 6:
        return _game.turns(number(150));
      case 7:
      case 8:
      case 9:
      case 10:
        return play();
      default:
        return tapSomething();
    }
  }

  // What has opened, and the moves that were made. Messages don't lead on by themselves.
  int news = 0;

 private:
  static constexpr int MOVES = 4;

  int number(int limit) { return static_cast<int>(_random.nextInt(static_cast<std::uint32_t>(limit))); }
  Kind anyOf(std::initializer_list<Kind> kinds) {
    return std::data(kinds)[number(static_cast<int>(kinds.size()))];
  }
  void touch(Kind kind) {  // anywhere, with or without a game
    _game.device->touches().push({.kind = kind, .position = {number(1280) * 1.0, number(720) * 1.0}});
    _game.turn();
  }

  void press(int key) {
    _game.device->keyboard().press({.keyCode = key});
    if (_random.nextInt(3)) _game.turn();
    _game.device->keyboard().release({.keyCode = key});
    _game.turn();
  }

  // Whatever hears of touches and can be reached.
  void tapSomething() {
    auto* stage = Framework::stageStarling();
    if (!stage) return _game.turn();
    std::vector<std::shared_ptr<Node>> found;
    collect(*stage, found);
    if (!found.empty()) _game.tap(*found[static_cast<std::size_t>(number(static_cast<int>(found.size())))]);
  }
  static void collect(const Container& parent, std::vector<std::shared_ptr<Node>>& found) {
    for (const auto& child : parent.children()) {
      if (!child->isVisible() || !child->isTouchable()) continue;
      if (child->hasEventListener(NodeEvent::TOUCH)) {
        const Node* hit = child->stage()->hitTest(child->boundsIn(*child->stage()).center());
        if (hit && hit->isInside(*child)) found.push_back(child);
      }
      if (const auto* group = dynamic_cast<const Container*>(child.get())) collect(*group, found);
    }
  }

  static const FieldView* findBoard(const Container& parent) {
    for (const auto& child : parent.children()) {
      if (const auto* board = dynamic_cast<const FieldView*>(child.get())) return board;
      const auto* group = dynamic_cast<const Container*>(child.get());
      if (const auto* board = group ? findBoard(*group) : nullptr) return board;
    }
    return nullptr;
  }
  void play() {
    auto* level = GameModelConfig::isLoaded() ? GameModelConfig::logic() : nullptr;
    const auto* board = Framework::stageStarling() ? findBoard(*Framework::stageStarling()) : nullptr;
    if (!level || !board || level->endGame().isGameFinished()) return _game.turn();
    const int steps = level->gameMode().steps();
    if (steps >= MOVES)
      return level->endGame().endGame(_random.nextInt(4) ? EndGameType::END_GAME_WIN
                                                         : EndGameType::END_GAME_LOSE_MOVE);
    std::vector<DropsBaseData> moves;
    level->moveHelper().getLegalSwaps(moves);
    if (moves.empty()) return;
    const auto& move = moves[static_cast<std::size_t>(number(static_cast<int>(moves.size())))];
    const auto cell = [board](FieldCoord at) { return board->toStage({at.x * 64.0 + 32, at.y * 64.0 + 32}); };
    const Point from = cell(move.moveFrom), to = cell(move.moveTo);  // a press may end the board
    _game.touch(Kind::DOWN, from);
    _game.touch(Kind::MOVE, to);
    _game.touch(Kind::UP, to);
    if (GameModelConfig::isLoaded() && GameModelConfig::logic() == level &&
        level->gameMode().steps() != steps)
      ++news;
  }

  HeadlessGame& _game;
  SeededRand& _random;
};

// However bad the connection was, and whatever is damaged: with a sound server the game goes on.
class NewcomerTest : public testing::TestWithParam<int> {
 protected:
  ~NewcomerTest() override {
    player.reset();
    game.reset();
    std::filesystem::remove_all(folder);
  }

  void launch() {
    player.reset();
    game.reset();
    game = std::make_unique<HeadlessGame>(folder, server.address(), PATIENCE, nullptr, false,
                                          installed.folder());
    player = std::make_unique<Newcomer>(*game, random);
  }

  // For a while the server is well, or bad in some way. Another device may have played meanwhile.
  void changeServer(bool isWell) {
    constexpr Manner MANNERS[] = {Manner::HANGS_UP,       Manner::SAYS_NOTHING, Manner::IS_SLOW,
                                  Manner::LOSES_ANSWER,   Manner::CUTS_ANSWER,  Manner::SENDS_HALF,
                                  Manner::SENDS_NOTHING,  Manner::FAILS,        Manner::SENDS_GARBAGE,
                                  Manner::SENDS_WEB_PAGE, Manner::SENDS_OTHER};
    constexpr const char* REQUESTS[] = {
        "=", "=", "action=", "action=end_game", "action=auth", "action=new_game"};
    isWell ? server.behave()
           : server.misbehave(MANNERS[number(std::size(MANNERS))], REQUESTS[number(std::size(REQUESTS))]);
    if (number(3)) return;
    realServer.edit("UPDATE players SET lives = 5, level = " + std::to_string(1 + number(50)));
    if (Framework::applicationIsReady()) CommonVariables::MainApp().updateUserData();
  }

  int number(std::size_t limit) {
    return static_cast<int>(random.nextInt(static_cast<std::uint32_t>(limit)));
  }

  static constexpr std::chrono::milliseconds PATIENCE{2000};
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_newcomer_" + std::to_string(getpid()));
  const InstalledFiles installed{folder / "installed"};
  const std::uint32_t seed = static_cast<std::uint32_t>(GetParam()) + 1;
  SeededRand random{seed};
  ServerProgram realServer{SHIPPED_CONTENT};
  BadServer server{realServer};
  std::unique_ptr<HeadlessGame> game;
  std::unique_ptr<Newcomer> player;
};

TEST_P(NewcomerTest, NeverStandsBeforeAScreenThatDoesntGoOn) {
  constexpr int MINUTE = 60 * Device::FRAMES_PER_SECOND;  // turns
  constexpr int ENOUGH = 15;                              // bad answers: silent ones take real time
  constexpr const char* PACKS[] = {"place_2.pack", "world_2.pack", "map.pack", "ingame.pack"};
  if (const int damaged = number(2 * std::size(PACKS)); damaged < std::ssize(PACKS))
    installed.damage(PACKS[damaged]);
  launch();
  bool isWell = true;
  int lastNews = 0, news = 0;
  for (int turn = 0, change = 0; turn < 20 * MINUTE; ++turn) {
    if (turn >= change || (!isWell && server.badAnswers() >= ENOUGH)) {
      isWell = !isWell || number(2);
      change = turn + number((isWell ? 6 : 1) * MINUTE);
      lastNews = turn;
      changeServer(isWell);
    }
    if (game->device->isOver() || number(10 * MINUTE) == 0) launch();
    number(4) ? game->turn() : player->act();
    if (news != player->news || !isWell) lastNews = turn;
    news = player->news;
    ASSERT_LT(turn - lastNews, 3 * MINUTE)
        << "seed " << seed << ", on top: " << HeadlessGame::openBox() << "\n"
        << Debug::getAllLog("\n");
  }
}

INSTANTIATE_TEST_SUITE_P(, NewcomerTest, testing::Range(0, 4));

}  // namespace
}  // namespace ravelo
