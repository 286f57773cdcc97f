#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <new>
#include <string>
#include <thread>
#include <utility>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/events/GameState.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "engine/transport/Http.h"
#include "match3/board/FieldModel.h"
#include "match3/bots/Bots.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "screens/map/MapHooks.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

// What a player has reached. Each finished level adds to it, and nothing takes from it.
struct Results {
  int level = 1, stars = 0, points = 0, moves = 0;

  static Results ofPlayer() {
    const auto& user = Framework::user();
    Results results{.level = user.Level(), .moves = static_cast<int>(user.total_moves())};
    for (const auto& [number, result] : user.UserLevels()) {
      results.stars += result.star;
      results.points += result.score;
    }
    return results;
  }
  bool contains(const Results& other) const {
    return level >= other.level && stars >= other.stars && points >= other.points && moves >= other.moves;
  }
  friend std::ostream& operator<<(std::ostream& out, const Results& results) {
    return out << "level " << results.level << ", " << results.stars << " stars, " << results.points
               << " points, " << results.moves << " moves";
  }
};

// What a game tells of itself. It lies in memory that the killed game shares with whoever killed it.
struct Diary {
  std::atomic<bool> isReady = false;
  std::atomic<int> turns = 0, finishedLevels = 0;  // of all games
  Results atStart;
  Results played;     // as the game shows it
  Results confirmed;  // by the server
};

// A player who follows the hints, wins after a few moves, and presses the button of every box.
class QuickPlayer : public Lifetime {
 public:
  QuickPlayer() {
    Framework::addEventListener(ApplicationEventType::LOCK_GAME_FIELD_GUI, listener(&QuickPlayer::onLock));
  }
  void play() {
    if (!GameModelConfig::isLoaded() && GameFacade::model()->state() == GameState::LOBBY &&
        !PopupManager::isNowPopupDisplayed())
      return MapHooks::get().openLevel(Framework::user().Level());
    if (!_canMove || !GameModelConfig::isLoaded()) return;
    auto& level = *GameModelConfig::logic();
    if (level.gameMode().steps() >= MOVES) return level.endGame().endGame(EndGameType::END_GAME_WIN);
    if (const auto move = Bots::followHint(level, _random))
      level.makeSwap(*level.field().getCell(move->moveFrom)->item,
                     *level.field().getCell(move->moveTo)->item);
  }

 private:
  static constexpr int MOVES = 3;

  void onLock(const Event& event) { _canMove = !event.data.toFlag(); }

  SeededRand _random{1};
  bool _canMove = false;
};

[[noreturn]] void playUntilKilled(const std::filesystem::path& folder, const std::string& server,
                                  Diary& diary) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);  // the test itself may be killed
  HeadlessGame game(folder, server);
  QuickPlayer player;
  for (;; ++diary.turns) {
    game.turn();
    if (!HeadlessGame::openBox().empty() || PopupManager::onTop()) game.pressButton();
    for (const auto* offer : {"MenuOutMovesSB", "MenuGetLifeSB", "MenuShopPacksSB", "MenuSuperDealSB",
                              "MenuSuperDeal2SB", "WheelDialogSB"})
      if (HeadlessGame::openBox() == offer) game.tap("BTN_CLOSE") || game.tap("btn_close");
    if (!Framework::applicationIsReady()) continue;
    player.play();
    const auto results = Results::ofPlayer();
    if (!diary.isReady)
      diary.atStart = results;
    else if (results.moves > diary.played.moves)
      ++diary.finishedLevels;
    diary.played = results;
    if (!Http::waitingSyncRequests()) diary.confirmed = results;
    diary.isReady = true;
  }
}

// A game in a process of its own, and the real server. Either may be killed at any moment.
class KilledGame : public testing::Test {
 protected:
  KilledGame() {
    void* memory = mmap(nullptr, sizeof(Diary), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    diary = new (memory) Diary;
  }
  ~KilledGame() override {
    killGame();
    munmap(diary, sizeof(Diary));
    std::filesystem::remove_all(_folder);
  }

  void launch() {
    _played = diary->played;
    _confirmed = diary->confirmed;
    diary->isReady = false;
    _game = fork();
    if (_game == 0) playUntilKilled(_folder, server.address(), *diary);
  }
  void killGame() {
    if (!_game) return;
    kill(_game, SIGKILL);
    int status = 0;
    waitpid(std::exchange(_game, 0), &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "The game has ended by itself";
  }
  // Its player has all that the server had confirmed, and nothing twice.
  void expectSoundStart() const {
    ASSERT_TRUE(happens([this] { return diary->isReady.load(); }));
    EXPECT_TRUE(diary->atStart.contains(_confirmed)) << diary->atStart << " after " << _confirmed;
    EXPECT_TRUE(_played.contains(diary->atStart)) << diary->atStart << " after " << _played;
  }

  template <class Condition>
  static bool happens(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(15);
    while (!condition() && std::chrono::steady_clock::now() < end)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return condition();
  }
  void letTurnsPass(std::uint32_t atMost) {
    const int end = diary->turns + random(atMost);
    happens([this, end] { return diary->turns >= end; });
  }
  void waitForReport() {
    const int levels = diary->finishedLevels;
    ASSERT_TRUE(happens([this, levels] { return diary->finishedLevels > levels; }));
  }
  int random(std::uint32_t limit) { return static_cast<int>(_random.nextInt(limit)); }

  ServerProgram server{SHIPPED_CONTENT};
  Diary* diary = nullptr;

 private:
  const std::filesystem::path _folder =
      std::filesystem::temp_directory_path() / ("ravelo_killed_" + std::to_string(getpid()));
  SeededRand _random{static_cast<std::uint32_t>(getpid())};
  Results _played, _confirmed;  // before the game was launched
  pid_t _game = 0;
};

// 25 moments each, so that they can run side by side.
class KilledGames : public KilledGame, public testing::WithParamInterface<int> {};

TEST_P(KilledGames, StartAgainWithEveryFinishedLevel) {
  for (int i = 0; i < 25; ++i) {
    launch();
    if (i % 5 == 0) {
      letTurnsPass(60);  // it is still starting
    } else {
      expectSoundStart();
      if (i % 2) {
        letTurnsPass(1000);
      } else {
        waitForReport();
        std::this_thread::sleep_for(std::chrono::microseconds(random(10'000)));
      }
    }
    killGame();
    server.edit("UPDATE players SET lives = 5");
  }
  launch();
  expectSoundStart();
}

INSTANTIATE_TEST_SUITE_P(, KilledGames, testing::Range(0, 8));

TEST_F(KilledGame, GoesOnWhenAKilledServerIsBack) {
  launch();
  for (int i = 0; i < 20; ++i) {
    if (i % 2) waitForReport();
    letTurnsPass(i % 2 ? 10 : 1000);
    server.kill();
    letTurnsPass(100);
    server.start();
    const int moves = diary->confirmed.moves;
    ASSERT_TRUE(happens([this, moves] { return diary->confirmed.moves > moves; }));
  }
  killGame();
  launch();
  expectSoundStart();
}

}  // namespace

}  // namespace ravelo
