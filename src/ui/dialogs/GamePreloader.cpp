/*
 * Covers the scene with a loader while named actions are under way. Requests come by direct call
 * or over the framework bus, and all share one Waits, which holds the names, the time left and the
 * timer. The loader goes when the last name is taken off or when the time runs out, whichever is
 * first.
 */
#include "ui/dialogs/GamePreloader.h"

#include <algorithm>

#include "base/EventDispatcher.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/start/LoaderClip.h"
#include "platform/display/Container.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int TICK = 1000;                         // milliseconds
constexpr std::string_view REQUEST = "X_REQUEST";  // of whoever has no name for it

}  // namespace

// A wait that was left over counts on when the next one begins.
struct GamePreloader::Waits : Lifetime {
  std::vector<std::string> actions;
  int timeLeft = 0;
  std::uint64_t timer = 0;

  // The old timer must go first, or two of them would count the same time down. The second under
  // way starts anew.
  void restart() {
    Run::device().timers().cancel(timer);
    timer = Run::device().timers().callEvery(TICK, alive([this] { tick(); }));
  }
  void tick() {
    // Counts in whole ticks: a wait of 2500 ends at the third, after 3000 milliseconds.
    timeLeft -= TICK;
    if (timeLeft <= 0) end();
  }
  void end() {
    Run::device().timers().cancel(timer);
    actions.clear();
    GamePreloader::getInstance().hide();
  }
  void onShow(const Event& event) {
    if (event.data.has("action")) preloaderShowForAction(event.data["action"].toText());
  }
  void onHide(const Event& event) {
    if (event.data.has("action")) preloaderHideForAction(event.data["action"].toText());
  }
};

GamePreloader::GamePreloader() : UIContainer({.scene = SceneLayer::OVERALL, .index = 2}, MODAL) {}

void GamePreloader::initialize() {
  MC()->addChild(std::make_shared<LoaderClip>())
      ->setPosition(Settings::SCENE_WIDTH() / 2, Settings::SCENE_HEIGHT() / 2);
}

void GamePreloader::preloaderShowForAction(std::string_view action, int time) {
  // A request that comes too early is dropped, not kept for later.
  if (!Framework::applicationIsReady()) return;
  auto& waits = Run::get<Waits>();
  waits.actions.emplace_back(action);
  // The longer wait wins: with 7000 left, a request for 3000 leaves 7000.
  waits.timeLeft = std::max(waits.timeLeft, time);
  waits.restart();
  getInstance().show();
}

void GamePreloader::preloaderHideForAction(std::string_view action) {
  auto& waits = Run::get<Waits>();
  // Removes every entry of that name, so one hide ends several shows of the same action. Other
  // names keep the loader up.
  std::erase(waits.actions, action);
  if (waits.actions.empty()) waits.end();
}

void GamePreloader::listenToBus() {
  auto& waits = Run::get<Waits>();
  Framework::addEventListener(FwEventType::MAIN_APP_SHOW_PRELOADER, waits.listener(&Waits::onShow));
  Framework::addEventListener(FwEventType::MAIN_APP_HIDE_PRELOADER, waits.listener(&Waits::onHide));
  Framework::addEventListener(FwEventType::MAIN_APP_SHOW_PRELOADER_60,
                              waits.listener([](const Event&) { preloaderShowForAction(REQUEST); }));
  Framework::addEventListener(FwEventType::MAIN_APP_HIDE_PRELOADER_60,
                              waits.listener([](const Event&) { preloaderHideForAction(REQUEST); }));
}

}  // namespace ravelo
