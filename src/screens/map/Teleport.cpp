#include "screens/map/Teleport.h"

#include <algorithm>
#include <utility>

#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/level/LocationList.h"
#include "engine/start/Message.h"
#include "screens/map/Map.h"
#include "screens/map/MapContainer.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/resources/ResourcesConfig.h"

namespace ravelo {

bool Teleport::useTeleport(Portal portal) {
  if (PopupManager::isMovedAvatarOnMapToTarget()) return false;
  const auto& map = LocationList::getInstance();
  const int world = Framework::user().currentWorld() + (portal == Portal::IN ? 1 : -1);
  if (map.levelsInWorld(world) == 0) return false;
  loadWorld(world, portal == Portal::IN ? map.firstWorldLevel(world) : map.lastWorldLevel(world));
  return true;
}

void Teleport::loadWorld(int world, int level) {
  ScreenLoader::show([world, level] {
    withPictures(world,
                 [world, level] { ScreenLoader::hideAfter([world, level] { arrive(world, level); }); });
  });
}

// Meanwhile the player may have left the map.
void Teleport::arrive(int world, int level) {
  if (!MapContainer::getInstance().isVisible()) return;
  const bool isThere = hasPictures(world);
  auto& user = Framework::user();
  const int left = user.currentWorld();
  Map::isNext() = false;
  if (isThere) {
    user.currentWorld = world;
    user.setLastLevel(level);
  }
  MapContainer::getInstance().rebuild();
  if (isThere && left != world) AssetsPacksManager::unloadPacks(ResourcesConfig::worldAssets(left));
  if (!isThere) tellOfFailure();
}

void Teleport::tellOfFailure() {
  Message::showError("PICTURES_NOT_LOADED");
}

// Worlds beyond the last pack have no pictures of their own.
bool Teleport::hasPictures(int world) {
  const auto packs = ResourcesConfig::worldAssets(world);
  return std::all_of(packs.begin(), packs.end(),
                     [](const AssetPack& pack) { return AssetsPacksManager::hasPackIsLoaded(pack.name); });
}

void Teleport::withPictures(int world, std::function<void()> whenOver) {
  if (hasPictures(world)) return whenOver();
  ScreenLoader::show([world, whenOver = std::move(whenOver)] {
    AssetsPacksManager::bringPacks(ResourcesConfig::worldAssets(world),
                                   [whenOver](bool) { ScreenLoader::hideAfter(whenOver); });
  });
}

}  // namespace ravelo
