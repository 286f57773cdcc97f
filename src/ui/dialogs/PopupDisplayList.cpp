#include "ui/dialogs/PopupDisplayList.h"

#include <map>
#include <utility>
#include <vector>

#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "engine/transport/Exception.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/GamePreloader.h"

namespace ravelo {

namespace {

constexpr std::string_view BUSY = "LOAD_POPUP_SWF";

}  // namespace

// A popup that is asked for again meanwhile waits for the same load.
struct PopupDisplayList::Loads : Lifetime {
  std::map<std::string, std::vector<std::function<void(bool)>>, std::less<>> waiting;  // by pack

  void begin(const std::string& pack) {
    Debug::log("Load swf: " + pack);
    if (!Settings::MOBILE()) GamePreloader::preloaderShowForAction(BUSY);
    AssetsPacksManager::bringPacks({{pack, pack + ".pack"}},
                                   alive([this, pack](bool isThere) { end(pack, isThere); }));
  }
  // Whoever has pressed a key for it wants to know why nothing opens. The popup goes first: it must not come
  // back after the message.
  void end(const std::string& pack, bool isThere) {
    GamePreloader::preloaderHideForAction(BUSY);
    for (const auto& tell : std::exchange(waiting[pack], {}))
      tell(isThere);
    if (isThere) return;
    Exception("swf", "[" + pack + "] does not loaded.");
    Message::showError("PICTURES_NOT_LOADED");
  }
};

void PopupDisplayList::fetch(const std::function<void(bool)>& whenDone) {
  if (AssetsPacksManager::hasPackIsLoaded(_pack)) return whenDone(true);
  auto& loads = Run::get<Loads>();
  auto& waiting = loads.waiting[_pack];
  waiting.push_back(whenDone);
  if (waiting.size() == 1) loads.begin(_pack);
}

}  // namespace ravelo
