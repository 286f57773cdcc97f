#include "ui/dialogs/PopupDisplayList.h"

#include <map>
#include <utility>
#include <vector>

#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "engine/start/Message.h"
#include "engine/transport/Exception.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/GamePreloader.h"

namespace ravelo {

namespace {

constexpr std::string_view BUSY = "LOAD_POPUP_SWF";

// Whoever has pressed a key for it wants to know why nothing opens.
void tellFailure() {
  Message::showError("Resource pack loading error");
}

}  // namespace

// A popup that is asked for again meanwhile waits for the same load.
struct PopupDisplayList::Loads : Lifetime {
  struct Load {
    int failures = 0;
    std::vector<std::function<void(bool)>> waiting;
  };
  std::map<std::string, Load, std::less<>> all;  // by pack

  void begin(const std::string& pack) {
    Debug::log("Load swf: " + pack);
    GamePreloader::preloaderShowForAction(BUSY);
    AssetsPacksManager::bringPacks({{pack, pack + ".pack"}},
                                   alive([this, pack](bool isThere) { end(pack, isThere); }));
  }
  void end(const std::string& pack, bool isThere) {
    if (!isThere) {
      Exception("swf", "[" + pack + "] does not loaded.");
      tellFailure();
    }
    auto& load = all[pack];
    GamePreloader::preloaderHideForAction(BUSY);
    load.failures = isThere ? 0 : load.failures + 1;
    for (const auto& tell : std::exchange(load.waiting, {}))
      tell(isThere);
  }
};

void PopupDisplayList::fetch(const std::function<void(bool)>& whenDone) {
  if (AssetsPacksManager::hasPackIsLoaded(_pack)) return whenDone(true);
  auto& loads = Run::get<Loads>();
  auto& load = loads.all[_pack];
  if (load.failures >= MOST_TRIES) {
    tellFailure();
    return whenDone(false);
  }
  load.waiting.push_back(whenDone);
  if (load.waiting.size() == 1) loads.begin(_pack);
}

}  // namespace ravelo
