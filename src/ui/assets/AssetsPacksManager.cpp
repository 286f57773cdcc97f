/*
 * Loads asset packs in batches, tries failed ones again and reports progress and results by
 * events. _packs has an entry with mark and address for each wanted pack; when an entry is gone by
 * the time its load ends, the pack is released again. changeTo() and loadAhead() queue until no
 * batch is running, while loadPacks() and bringPacks() begin at once, so batches can overlap. A
 * batch goes through begin(), load() and onLoaded(), which either loads the failed packs again or
 * ends the batch and lets the queue go on.
 */
#include "ui/assets/AssetsPacksManager.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// Counts the first attempt too.
constexpr int TRIES = 3;

AssetsPacksManager& self() {
  return Run::get<AssetsPacksManager>();
}

const Guard& guard() {
  return Run::device().topLayer().clock().guard();
}

// Showing and hiding the preloader both send this same value.
Value busyAction() {
  return Value::map({{"action", "LOAD_PACKS"}});
}

std::string addressOf(const AssetPack& pack) {
  return "app:/packs/" + pack.file + "?_pv=" + Settings::VERSION_PACK();
}

bool contains(const ResourcesConfig::Packs& packs, std::string_view name) {
  return std::ranges::any_of(packs, [name](const AssetPack& pack) { return pack.name == name; });
}

}  // namespace

// Shared by the callbacks of a load, which keep it alive until the last try is over.
struct AssetsPacksManager::Batch {
  ResourcesConfig::Packs packs;   // still to load
  ResourcesConfig::Packs failed;  // in this try
  WhenDone whenDone;
  int triesLeft = TRIES;

  // A pack fails once, in however many places it is damaged.
  void addFailed(const AssetPack& pack) {
    if (!contains(failed, pack.name)) failed.push_back(pack);
  }
};

void AssetsPacksManager::changeTo(const ResourcesConfig::Packs& packs, const std::function<void()>& whenThere,
                                  const OtherWay& otherWay) {
  // The arguments are captured by value, since the queue may run this long after the caller has
  // returned.
  self().whenIdle([packs, whenThere, otherWay] {
    // Old packs go before new ones come, so the two sets need not be in memory together. Packs in
    // both stay loaded.
    self().keepOnly(packs);
    self().bring(packs, whenThere, otherWay);
  });
}

void AssetsPacksManager::loadAhead(const ResourcesConfig::Packs& packs) {
  self().whenIdle([packs] {
    self().keepOnly(packs);
    loadPacks(packs, true);
  });
}

void AssetsPacksManager::whenIdle(std::function<void()> next) {
  _waiting.push_back(std::move(next));
  goOn();
}

void AssetsPacksManager::goOn() {
  // An entry that starts a batch raises _running and ends the loop until onLoaded() calls again.
  // One that finds everything loaded leaves it at 0, and the next follows at once.
  while (_running == 0 && !_waiting.empty()) {
    // Taken out of the queue before it runs, because it may queue more itself.
    const auto next = std::move(_waiting.front());
    _waiting.pop_front();
    guard().run(next);
  }
}

void AssetsPacksManager::keepOnly(const ResourcesConfig::Packs& packs) {
  // Names are collected first: unload() erases from _packs, which must not happen while the loop
  // walks through it.
  std::vector<std::string> others;
  for (const auto& [name, entry] : _packs)
    if (!contains(packs, name)) others.push_back(name);
  for (const auto& name : others)
    unload(name);
}

void AssetsPacksManager::bring(const ResourcesConfig::Packs& packs, const std::function<void()>& whenThere,
                               const OtherWay& otherWay) {
  begin(packs, true, [this, packs, whenThere, otherWay](const ResourcesConfig::Packs& failed) {
    // Failed packs that are not needed do not hold anybody up. Trying again passes the whole list,
    // but begin() skips what is loaded by then, and the rest gets three new tries.
    if (std::ranges::none_of(failed, &AssetPack::isNeeded)) return whenThere();
    Message::showMessageYesNo("PICTURES_NOT_LOADED", "ERROR", "BUTTON_TRY_AGAIN", otherWay.button,
                              alive([=, this] { bring(packs, whenThere, otherWay); }), otherWay.go);
  });
}

void AssetsPacksManager::loadPacks(const ResourcesConfig::Packs& packs, bool hiddenLoad) {
  self().begin(packs, hiddenLoad, [](const ResourcesConfig::Packs&) {});
}

void AssetsPacksManager::bringPacks(const ResourcesConfig::Packs& packs,
                                    const std::function<void(bool)>& tell) {
  self().begin(packs, true, [tell](const ResourcesConfig::Packs& failed) { tell(failed.empty()); });
}

void AssetsPacksManager::loadExtraPacks() {
  const auto tell = [](bool) { Framework::dispatchEventWith(FwEventType::EXTRA_ASSETS_LOADED); };
  const auto packs = ResourcesConfig::packExtraIngame();
  // Without extra packs the event is still sent, at once. It also comes after failures, as tell
  // ignores its argument.
  packs.empty() ? tell(true) : bringPacks(packs, tell);
}

void AssetsPacksManager::begin(const ResourcesConfig::Packs& packs, bool hiddenLoad, WhenDone whenDone) {
  // One flag for all batches: the latest call decides.
  _hiddenLoad = hiddenLoad;
  const auto batch = std::make_shared<Batch>();
  for (const AssetPack& pack : packs) {
    if (hasPackIsLoaded(pack.name)) continue;
    const auto address = addressOf(pack);
    // Another pack may have loaded the same address already; then this one is marked as loaded
    // without a request.
    const bool isThere = this->isThere(address);
    _packs[pack.name] = {isThere ? Mark::LOADED : Mark::LOADING, address};
    if (!isThere) batch->packs.push_back(pack);
  }
  // With nothing to load, the events and whenDone come before begin() returns, and _running is not
  // touched.
  if (batch->packs.empty()) {
    finish({});
    return whenDone({});
  }
  batch->whenDone = std::move(whenDone);
  ++_running;
  load(batch);
  if (!hiddenLoad) Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, busyAction());
}

void AssetsPacksManager::load(const std::shared_ptr<Batch>& batch) {
  auto& assets = Framework::assetManager();
  for (const AssetPack& pack : batch->packs) {
    Debug::log("AssetsPacksManager::loadPacks - start load " + pack.name);
    assets.enqueue(addressOf(pack));
  }
  // Goes 3, 2, 1, 0 and is lowered before the load, so onLoaded() sees 0 after the third try.
  --batch->triesLeft;
  assets.load(
      alive([this, batch] { onLoaded(batch); }),
      [batch](const std::string& problem, const std::string& address) {
        // Other batches may be loading at the same time.
        for (const AssetPack& pack : batch->packs) {
          // No break after a match: packs that share an address fail together.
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
  const bool isLastTry = batch->triesLeft == 0;
  // A failed pack with tries left keeps its LOADING mark, so it still counts as in process between
  // tries.
  for (const AssetPack& pack : batch->packs) {
    const auto entry = _packs.find(pack.name);
    if (entry == _packs.end())
      unloadUnused(addressOf(pack));  // nobody wants it any more
    else if (!contains(batch->failed, pack.name))
      entry->second.mark = Mark::LOADED;
    else if (isLastTry)
      entry->second.mark = Mark::FAILED;
  }
  if (batch->failed.empty() || isLastTry) {
    // Lowered before the callbacks, so that work they queue can start at once if no other batch is
    // running.
    --_running;
    // Whatever they throw, others wait for their turn.
    guard().run([&] { finish(batch->failed); });
    guard().run([&] { batch->whenDone(batch->failed); });
    return goOn();
  }
  // The failed packs become the next try's list, and failed is emptied, or an old failure would
  // count against a pack that loads this time.
  batch->packs = std::exchange(batch->failed, {});
  load(batch);
}

void AssetsPacksManager::unloadPacks(const ResourcesConfig::Packs& packs) {
  for (const AssetPack& pack : packs)
    self().unload(pack.name);
}

void AssetsPacksManager::unload(const std::string& pack) {
  const auto found = _packs.find(pack);
  if (found == _packs.end()) return;
  const auto address = found->second.address;
  // Erased before unloadUnused() looks for users, or the pack would count as a user of its own
  // address.
  _packs.erase(found);
  unloadUnused(address);
}

// Packs may share an address, and any entry with it, even one still loading or failed, keeps the
// asset.
void AssetsPacksManager::unloadUnused(const std::string& address) {
  const auto isUser = [&address](const auto& named) { return named.second.address == address; };
  if (std::ranges::none_of(_packs, isUser)) Framework::assetManager().unload(address);
}

bool AssetsPacksManager::isThere(const std::string& address) const {
  return std::ranges::any_of(_packs, [&address](const auto& named) {
    return named.second.mark == Mark::LOADED && named.second.address == address;
  });
}

void AssetsPacksManager::finish(const ResourcesConfig::Packs& failed) {
  if (failed.empty())
    Debug::log("AssetsPacksManager::completeHandler - all packs loaded.");
  else
    Framework::dispatchEventWith(FwEventType::ASSETS_PACKS_LOADING_ERROR);
  // After the general error each failed pack is named. COMPLETE follows in either case, so it
  // means that the batch is over and not that it succeeded.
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
  return found != packs.end() && found->second.mark == mark;
}
bool AssetsPacksManager::hasPackIsLoaded(std::string_view pack) {
  return has(pack, Mark::LOADED);
}
bool AssetsPacksManager::hasPackLoadInProcess(std::string_view pack) {
  return has(pack, Mark::LOADING);
}

void AssetsPacksManager::loadPack(std::string_view pack) {
  if (!hasPackIsLoaded(pack))
    Debug::error("AssetsPacksManager::loadPack - pack is missed for: " + std::string(pack));
}

// False means that the pack is loading or has failed. One without an entry gives true, just as a
// loaded one does.
bool AssetsPacksManager::checkLoadPack(std::string_view pack) {
  const bool isLoading = has(pack, Mark::LOADING), hasFailed = has(pack, Mark::FAILED);
  if (!isLoading && !hasFailed) return true;
  // Somebody now waits for this pack, so its load no longer counts as hidden.
  self()._hiddenLoad = false;
  Debug::log("AssetsPacksManager::checkStatusLoadPack - " +
             std::string(hasFailed ? "filed to load " : "load in process ").append(pack));
  if (hasFailed)
    tellFailed(pack);
  else
    Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, busyAction());
  return false;
}

}  // namespace ravelo
