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

const LevelDialogs::Ways WAYS{};

const struct {
  const char* name;  // of its class
  void (*open)();
} DIALOGS[] = {
    {"MenuLevelStartSB", [] { LevelDialogs::offerLevel(12, WAYS); }},
    {"MenuLevelWonSB", [] { LevelDialogs::showWon({.level = 12, .stars = 3, .score = 45000}, WAYS); }},
    {"MenuLoseGameSB", [] { LevelDialogs::showLost(12, WAYS); }},
    {"MenuQuitLevelSB", [] { LevelDialogs::askToQuit([] {}); }},
    {"MenuLastLevelCompleteSB", [] { LevelDialogs::showEndOfRoad(); }},
    {"MenuLevelInfoSB", [] { PopupManager::showOverLevel<MenuLevelInfoSB>(); }},
    {"MenuTutorialSB",
     [] { PopupManager::showPopup<MenuTutorialSB>("tutorial_battery", "TUTORIAL_BATTERY_MOVIE"); }},
    {"MenuMessageOkSB", [] { Message::showMessage("NOTHING_IS_SAVED"); }},
    {"MenuConnectionProblemSB", [] { Message::showConnectionProblem([] {}); }},
    {"MenuSupportSB", [] { PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>()); }},
    {"MenuGDPRSB", [] { PopupManager::showPopup<MenuGDPRSB>(); }},
    {"MenuShopPacksSB", [] { Shops::showPacks(); }},
    {"MenuShopBoostersSB", [] { Shops::showBoosters("gb_pick"); }},
    {"MenuGetLifeSB", [] { Shops::showLives(); }},
    {"WheelDialogSB", [] { PopupManager::showPopup<WheelDialogSB>(); }},
    {"MenuSendLivesSB", [] { PopupManager::showPopup<MenuSendLivesSB>(); }},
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
    const auto opened = PopupManager::onTop();
    if (!opened || opened->className() != dialog.name) state.SkipWithError("another one has opened, or none");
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
