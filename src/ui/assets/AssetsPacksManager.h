#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "ui/resources/ResourcesConfig.h"

namespace ravelo {

// Loads packs of pictures and documents, which Framework::assetManager() then finds by their own names.
//
// The framework bus tells how it goes: ASSETS_PACKS_LOADING_PROGRESS, and at the end always
// ASSETS_PACKS_LOADING_COMPLETE, so that whoever waits goes on. Before it, a pack that could not be loaded
// after several tries is told by ASSETS_PACKS_LOADING_ERROR and ASSETS_PACK_LOADING_ERROR; its pictures
// show as placeholders.
class AssetsPacksManager : public Lifetime {
 public:
  // Packs that are there already are left out; without any other it completes within this call. Unless it
  // is hidden, the game shows that it is busy.
  static void loadPacks(const ResourcesConfig::Packs& packs, bool hiddenLoad = false);
  static bool hiddenLoad();  // the last one

  static bool hasPackIsLoaded(std::string_view pack);
  static bool hasPackLoadInProcess(std::string_view pack);
  // Whether one can go on without waiting for a pack. If not, the game shows that it is busy, or tells once
  // more that the pack has failed.
  static bool checkLoadPack(std::string_view pack);

 private:
  enum class Mark : std::uint8_t { LOADING, LOADED, FAILED };
  struct Batch;

  void load(const std::shared_ptr<Batch>& batch);
  void onLoaded(const std::shared_ptr<Batch>& batch);
  static void finish(const ResourcesConfig::Packs& failed);
  static void tellFailed(std::string_view pack);
  static bool has(std::string_view pack, Mark mark);

  std::map<std::string, Mark, std::less<>> _packs;
  bool _hiddenLoad = false;
};

}  // namespace ravelo
