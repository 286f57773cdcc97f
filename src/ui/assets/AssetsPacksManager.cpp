#include "ui/assets/AssetsPacksManager.h"

#include <algorithm>
#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/assets/AssetManager.h"

namespace ravelo {

namespace {

constexpr int TRIES = 3;

AssetsPacksManager& self() {
  return Run::get<AssetsPacksManager>();
}

Value busyAction() {
  return Value::map({{"action", "LOAD_PACKS"}});
}

std::string addressOf(const AssetPack& pack) {
  return "app:/packs/" + pack.file + "?_pv=" + Settings::VERSION_PACK();
}

}  // namespace

struct AssetsPacksManager::Batch {
  ResourcesConfig::Packs packs;   // still to load
  ResourcesConfig::Packs failed;  // in this try
  int triesLeft = TRIES;

  // A pack fails once, in however many places it is damaged.
  void addFailed(const AssetPack& pack) {
    const auto isSame = [&pack](const AssetPack& other) { return other.name == pack.name; };
    if (std::none_of(failed.begin(), failed.end(), isSame)) failed.push_back(pack);
  }
};

void AssetsPacksManager::loadPacks(const ResourcesConfig::Packs& packs, bool hiddenLoad) {
  auto& manager = self();
  manager._hiddenLoad = hiddenLoad;
  const auto batch = std::make_shared<Batch>();
  for (const AssetPack& pack : packs) {
    if (hasPackIsLoaded(pack.name)) continue;
    manager._packs[pack.name] = Mark::LOADING;
    batch->packs.push_back(pack);
  }
  if (batch->packs.empty()) return finish({});

  manager.load(batch);
  if (!hiddenLoad) Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, busyAction());
}

void AssetsPacksManager::load(const std::shared_ptr<Batch>& batch) {
  auto& assets = Framework::assetManager();
  for (const AssetPack& pack : batch->packs) {
    Debug::log("AssetsPacksManager::loadPacks - start load " + pack.name);
    assets.enqueue(addressOf(pack));
  }
  --batch->triesLeft;
  assets.load(
      alive([this, batch] { onLoaded(batch); }),
      [batch](const std::string& problem, const std::string& address) {
        // Other batches may be loading at the same time.
        for (const AssetPack& pack : batch->packs) {
          if (addressOf(pack) != address) continue;
          Debug::fatal(pack.name + ": " + problem);
          batch->addFailed(pack);
        }
      },
      [](double ratio) {
        Framework::dispatchEventWith(FwEventType::ASSETS_PACKS_LOADING_PROGRESS,
                                     Value::map({{"progress", ratio}}));
      });
}

void AssetsPacksManager::onLoaded(const std::shared_ptr<Batch>& batch) {
  for (const AssetPack& pack : batch->packs)
    _packs[pack.name] = Mark::LOADED;
  for (const AssetPack& pack : batch->failed)
    _packs[pack.name] = batch->triesLeft > 0 ? Mark::LOADING : Mark::FAILED;
  if (batch->failed.empty() || batch->triesLeft == 0) return finish(batch->failed);
  batch->packs = std::exchange(batch->failed, {});
  load(batch);
}

void AssetsPacksManager::finish(const ResourcesConfig::Packs& failed) {
  if (!failed.empty()) Framework::dispatchEventWith(FwEventType::ASSETS_PACKS_LOADING_ERROR);
  for (const AssetPack& pack : failed)
    tellFailed(pack.name);
  Framework::dispatchEventWith(FwEventType::ASSETS_PACKS_LOADING_COMPLETE);
  Framework::dispatchEventWith(FwEventType::MAIN_APP_HIDE_PRELOADER, busyAction());
}

void AssetsPacksManager::tellFailed(std::string_view pack) {
  Framework::dispatchEventWith(FwEventType::ASSETS_PACK_LOADING_ERROR, Value::map({{"pack", pack}}));
}

bool AssetsPacksManager::hiddenLoad() {
  return self()._hiddenLoad;
}

bool AssetsPacksManager::has(std::string_view pack, Mark mark) {
  const auto& packs = self()._packs;
  const auto found = packs.find(pack);
  return found != packs.end() && found->second == mark;
}
bool AssetsPacksManager::hasPackIsLoaded(std::string_view pack) {
  return has(pack, Mark::LOADED);
}
bool AssetsPacksManager::hasPackLoadInProcess(std::string_view pack) {
  return has(pack, Mark::LOADING);
}

bool AssetsPacksManager::checkLoadPack(std::string_view pack) {
  const bool isLoading = has(pack, Mark::LOADING), hasFailed = has(pack, Mark::FAILED);
  if (!isLoading && !hasFailed) return true;
  self()._hiddenLoad = false;
  if (hasFailed)
    tellFailed(pack);
  else
    Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, busyAction());
  return false;
}

}  // namespace ravelo
