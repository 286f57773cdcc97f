#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "ui/resources/ResourcesConfig.h"

namespace ravelo {

// Loads packs of pictures and documents, which Framework::assetManager() then finds by their own names.
//
//   AssetsPacksManager::changeTo(ResourcesConfig::levelPacks(world), alive([this] { beginLevel(); }),
//                                {"SETTING_BACK_TO_MAP", alive([this] { showMap(); })});
//
// The framework bus tells how it goes: ASSETS_PACKS_LOADING_PROGRESS, and at the end always
// ASSETS_PACKS_LOADING_COMPLETE, so that whoever waits goes on. Before it, a pack that could not be loaded
// after several tries is told by ASSETS_PACKS_LOADING_ERROR and ASSETS_PACK_LOADING_ERROR; its pictures
// show as placeholders.
class AssetsPacksManager : public Lifetime {
 public:
  // Where the player can go if a screen lacks its pictures, and the token of the button that leads there.
  struct OtherWay {
    std::string_view button;
    std::function<void()> go;
  };
  // For a change of screens: lets go of all packs but these, loads those that are missing, and calls back
  // when all are there, which may be within this call. If one that is needed can't be loaded, the player
  // tries again or takes the other way. Hide the old screen first, since memory holds the pictures of one
  // alone; for the same reason it waits for what is being loaded.
  static void changeTo(const ResourcesConfig::Packs& packs, const std::function<void()>& whenThere,
                       const OtherWay& otherWay);
  // Begins with that while the new screen still waits for something else. Nobody is asked if a pack fails:
  // changeTo tries it again.
  static void loadAhead(const ResourcesConfig::Packs& packs);

  // Packs that are there already are left out; without any other it completes within this call. Unless it
  // is hidden, the game shows that it is busy.
  static void loadPacks(const ResourcesConfig::Packs& packs, bool hiddenLoad = false);
  static bool hiddenLoad();  // the last one
  // The same, hidden; tells whether all are there now.
  static void bringPacks(const ResourcesConfig::Packs& packs, const std::function<void(bool areThere)>& tell);
  // Further pictures of the board, for which no level waits. FwEventType::EXTRA_ASSETS_LOADED tells that they
  // have come, and at once where there are none.
  static void loadExtraPacks();
  // Pictures that still show stay until they are gone.
  static void unloadPacks(const ResourcesConfig::Packs& packs);

  static bool hasPackIsLoaded(std::string_view pack);
  static bool hasPackLoadInProcess(std::string_view pack);
  static void loadPack(std::string_view pack);  // loads nothing: the log tells if it is missing
  // Whether one can go on without waiting for a pack. If not, the game shows that it is busy, or tells once
  // more that the pack has failed.
  static bool checkLoadPack(std::string_view pack);

 private:
  enum class Mark : std::uint8_t { LOADING, LOADED, FAILED };
  struct Batch;
  struct Entry {
    Mark mark;
    std::string address;  // worlds may share one
  };
  using WhenDone = std::function<void(const ResourcesConfig::Packs& failed)>;

  void whenIdle(std::function<void()> next);
  void goOn();
  void keepOnly(const ResourcesConfig::Packs& packs);
  void bring(const ResourcesConfig::Packs& packs, const std::function<void()>& whenThere,
             const OtherWay& otherWay);
  void begin(const ResourcesConfig::Packs& packs, bool hiddenLoad, WhenDone whenDone);
  void load(const std::shared_ptr<Batch>& batch);
  void onLoaded(const std::shared_ptr<Batch>& batch);
  static void finish(const ResourcesConfig::Packs& failed);
  void unload(const std::string& pack);
  void unloadUnused(const std::string& address);
  bool isThere(const std::string& address) const;
  static void tellFailed(std::string_view pack);
  static bool has(std::string_view pack, Mark mark);

  std::map<std::string, Entry, std::less<>> _packs;
  int _running = 0;  // batches
  std::deque<std::function<void()>> _waiting;
  bool _hiddenLoad = false;
};

}  // namespace ravelo
