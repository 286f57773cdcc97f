// From the press that opens a dialog to its first frame. Wanted: less than 50 ms.
//
// CPU is the time of the game's thread. "first" is what the player waits for when he opens it for the first
// time in a run: its letters have to be drawn, too.
#include <benchmark/benchmark.h>

#include <functional>
#include <memory>

#include "Game.h"
#include "account/billing/DepositsList.h"
#include "base/Json.h"
#include "engine/core/GameFacade.h"
#include "screens/friends/FriendPickers.h"
#include "screens/shop/Shops.h"
#include "screens/start_end/LevelDialogs.h"
#include "screens/support/SupportDialogs.h"
#include "screens/tutorial/MenuTutorialSB.h"
#include "screens/wheel/WheelDialogSB.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/MessageDialogs.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

const LevelDialogs::Ways WAYS{.showBoosterShop = [](std::string_view) {}};

const struct {
  const char* name;
  void (*open)();
} DIALOGS[] = {
    {"levelStart", [] { LevelDialogs::offerLevel(12, WAYS); }},
    {"levelWon", [] { LevelDialogs::showWon({.level = 12, .stars = 3, .score = 45000}, WAYS); }},
    {"levelLost", [] { LevelDialogs::showLost(12, WAYS); }},
    {"levelQuit", [] { LevelDialogs::askToQuit([] {}); }},
    {"endOfRoad", [] { LevelDialogs::showEndOfRoad(); }},
    {"goal", [] { PopupManager::showOverLevel<MenuLevelInfoSB>(); }},
    {"film", [] { PopupManager::showPopup<MenuTutorialSB>("tutorial_battery", "TUTORIAL_BATTERY_MOVIE"); }},
    {"message", [] { Message::showMessage("NOTHING_IS_SAVED"); }},
    {"connection", [] { Message::showConnectionProblem([] {}); }},
    {"support", [] { PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>()); }},
    {"privacy", [] { PopupManager::showPopup<MenuGDPRSB>(); }},
    {"coins", [] { Shops::showPacks(); }},
    {"boosters", [] { Shops::showBoosters("gb_pick"); }},
    {"lives", [] { Shops::showLives(); }},
    {"wheel", [] { PopupManager::showPopup<WheelDialogSB>(); }},
    {"sendLives", [] { PopupManager::showPopup<MenuSendLivesSB>(); }},
};

void firstFrame(benchmark::State& state) {
  Game game(true);
  GameFacade::initialize();
  DepositsList::saveDepositsList(
      Json::parse(Folder(SOURCE_DIR "/content/data").read("products.json").value_or("")));
  DepositsList::init();
  MessageDialogs::install();
  Framework::user().setLevel(30);
  // What a dialog fetches at its first opening is there.
  AssetsPacksManager::loadPacks({{"wheel", "wheel.pack"}}, true);
  while (AssetsPacksManager::hasPackLoadInProcess("wheel"))
    game.device->turn();
  game.player->begin(15);
  game.player->waitForBoard();

  const auto& dialog = DIALOGS[state.range(0)];
  double first = 0;
  for (auto _ : state) {
    const double before = threadMilliseconds();
    dialog.open();
    game.device->turn();
    if (first == 0) first = threadMilliseconds() - before;
    state.PauseTiming();
    if (!PopupManager::onTop()) state.SkipWithError("it has not opened");
    PopupManager::hideAllPopups();
    for (int turn = 0; turn < 2 * Device::FRAMES_PER_SECOND; ++turn)
      game.device->turn();
    state.ResumeTiming();
  }
  state.SetLabel(dialog.name);
  state.counters["first"] = first;
}
BENCHMARK(firstFrame)->DenseRange(0, std::size(DIALOGS) - 1)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace ravelo
