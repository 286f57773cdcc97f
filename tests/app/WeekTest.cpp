#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <ctime>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "HeadlessGame.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/wheel/WheelController.h"
#include "base/EventDispatcher.h"
#include "base/Text.h"
#include "board/scene/BubbleMain.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/transport/Http.h"
#include "engine/transport/Time.h"
#include "platform/display/Container.h"
#include "screens/Lobby.h"
#include "screens/game/GameField.h"
#include "screens/map/MapContainer.h"
#include "server/GameClient.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

// Writes down which offers open, and where that should not be.
class Diary : public Lifetime {
 public:
  Diary() { Framework::addEventListener(FwEventType::DIALOG_SHOW_EVENT, listener(&Diary::onShow)); }
  // Since one has looked last, in order of the alphabet.
  std::string news() {
    auto offers = std::exchange(_offers, {});
    std::ranges::sort(offers);
    return Text::join(offers, " ");
  }

 private:
  void onShow(const Event& event) {
    static const std::map<std::string_view, std::string> OFFERS{
        {"WheelDialogSB", "wheel"}, {"MenuSuperDealSB", "deal"}, {"MenuSuperDeal2SB", "comfort"}};
    const auto offer = OFFERS.find(event.data.text());
    if (offer == OFFERS.end()) return;
    const bool isOverLevel = GameFacade::model()->state() == GameState::GAME;
    _offers.push_back(offer->second + (isOverLevel ? " over a level" : ""));
  }

  std::vector<std::string> _offers;
};

// Somebody who looks into the game once a day, and the real server. Both clocks go from one day to the next.
class WeekTest : public testing::Test {
 protected:
  WeekTest() { std::filesystem::remove_all(folder); }
  ~WeekTest() override {
    diary.reset();
    game.reset();
    std::filesystem::remove_all(folder);
  }

  // Until the evening, by the player's own calendar. A game that is open stays so.
  void sleepUntil(int day) {
    const auto now = std::time(nullptr);
    const auto* local = std::localtime(&now);
    const auto secondsOfToday = local->tm_hour * HOUR + local->tm_min * MINUTE + local->tm_sec;
    clockAhead = day * DAY + 18 * HOUR + day * 10 * MINUTE - secondsOfToday;
    server.close();
    server.setClockAhead(clockAhead);
    server.start();
    if (!game) return;
    const auto asleep = now + clockAhead - static_cast<std::int64_t>(Time::serverUnixTime());
    game->device->handClock()->advance(std::max<std::int64_t>(asleep, 0) * 1000);
    setWallClock();
  }
  void setWallClock() {
    game->device->handClock()->setUnixMilliseconds((std::time(nullptr) + clockAhead) * 1000);
  }
  void launch() {
    diary.reset();
    game.reset();
    game = std::make_unique<HeadlessGame>(folder, server.address());
    setWallClock();
    diary = std::make_unique<Diary>();
    ASSERT_TRUE(happens([] { return Framework::applicationIsReady() && !Http::waitingSyncRequests(); }));
  }

  testing::AssertionResult happens(const std::function<bool()>& condition) {
    return game->happens(condition);
  }

  // What opens on the map by itself opens as soon as the player can press something there.
  static bool canBeTouched(const Node& node) {
    return node.isTouchable() && (!node.parent() || canBeTouched(*node.parent()));
  }

  // Comes to the map in some way, and closes whatever opens there. The server hears of it.
  void visitMap(const std::function<void()>& come) {
    const auto point = [] {
      return MapContainer::getInstance().getRoadPoint(WheelController::AVAILABLE_FROM_LEVEL);
    };
    const auto before = game ? std::weak_ptr(point()) : std::weak_ptr<Node>();
    come();
    ASSERT_TRUE(happens([&] { return point() && point() != before.lock() && canBeTouched(*point()); }));
    // It may have to fetch its pictures.
    ASSERT_TRUE(happens([] { return !PopupManager::isNowPopupDisplayed() || PopupManager::current(); }));
    if (HeadlessGame::shown() == "WheelDialogSB") spin();
    ASSERT_TRUE(happens([] {
      const auto dialog = PopupManager::current();
      if (dialog) dialog->onBack();
      return !dialog;
    }));
    ASSERT_TRUE(happens([] {
      const Value history = Framework::user().PromosHistory();
      return !Http::waitingSyncRequests() && std::ranges::all_of(history.entries(), [](const auto& seen) {
        return seen.value.has("completeCount");
      });
    }));
  }
  void spin() {
    for (const auto* key : {"btn_free", "btn_claim"})
      ASSERT_TRUE(happens([=, this] { return game->tap(key); }));
  }
  void lose() {
    ASSERT_TRUE(happens([] { return GameField::getInstance().scene() && !Http::waitingSyncRequests(); }));
    GameField::getInstance().scene()->surrender();
    ASSERT_TRUE(game->opens("MenuLoseGameSB"));
    PopupManager::current()->onBack();
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("ravelo_week_" + std::to_string(getpid()));
  ServerProgram server;
  std::unique_ptr<HeadlessGame> game;
  std::unique_ptr<Diary> diary;
  std::int64_t clockAhead = 0;
};

TEST_F(WeekTest, BringsEachOfferInItsTime) {
  const auto wakeUp = [] { Lobby::getInstance().showWithLoader(); };
  const auto start = [this] { launch(); };
  const auto loseFirstLevel = [this] {
    launch();
    server.edit("UPDATE players SET level = 8");
    CommonVariables::MainApp().updateUserData();
    ASSERT_TRUE(happens([] { return Framework::user().Level() == 8; }));
    Framework::user().currentWorld = 2;
    lose();
  };
  const auto loseLastLife = [this] {
    server.edit("UPDATE players SET lives = 1, life_time = unixepoch() + " + std::to_string(clockAhead));
    CommonVariables::MainApp().updateUserData();
    ASSERT_TRUE(happens([] { return Framework::user().Life() == 1; }));
    Framework::user().setLastLevel(3);
    Lobby::getInstance().hideLobby();
    lose();
  };
  const struct {
    int day;
    std::vector<std::function<void()>> waysToMap;
    const char* offers;
    int prizes;
  } sessions[] = {
      {1, {loseFirstLevel, wakeUp}, "deal wheel", 1},
      {2, {wakeUp, loseLastLife}, "comfort wheel", 2},
      {3, {wakeUp, wakeUp, loseLastLife}, "deal wheel", 3},  // one deal at a time
      {4, {start}, "wheel", 4},
      {5, {wakeUp, wakeUp}, "deal wheel", 5},
      {6, {wakeUp}, "wheel", 6},
      {7, {wakeUp, wakeUp}, "deal wheel", 7},
      {1, {start, wakeUp}, "", 7},  // he turns his clock back, and forth again
      {7, {wakeUp}, "", 7},
      {8, {wakeUp}, "wheel", 8},
  };
  for (const auto& [day, waysToMap, offers, prizes] : sessions) {
    SCOPED_TRACE("day " + std::to_string(day));
    sleepUntil(day);
    for (const auto& way : waysToMap) {
      visitMap(way);
      ASSERT_FALSE(HasFatalFailure());
    }
    EXPECT_EQ(diary->news(), offers);
    EXPECT_EQ(Framework::user().PowerUpsCount(), prizes);
  }
}

}  // namespace

}  // namespace ravelo
