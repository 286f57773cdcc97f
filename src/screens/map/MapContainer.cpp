#include "screens/map/MapContainer.h"

#include <utility>

#include "account/levels/ShownLevel.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/level/LocationList.h"
#include "screens/map/Map.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/map/RoadPointSB.h"
#include "screens/map/Teleport.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

MapContainer::MapContainer() : UIContainer({.scene = SceneLayer::PRIMARY, .index = 5}) {
  soundShow = soundHide = "";
}

void MapContainer::showAll() {
  getInstance().show();
  MapCoinsPanelSB::getInstance().show();
  MapLivesPanelSB::getInstance().show();
}

void MapContainer::hideAll() {
  MapCoinsPanelSB::getInstance().hide();
  MapLivesPanelSB::getInstance().hide();
  getInstance().hide();
}

void MapContainer::offerNextLevel() {
  Map::isNext() = true;
}

int MapContainer::nextWorld() {
  const auto& map = LocationList::getInstance();
  const auto& user = Framework::user();
  const bool hasMovedOn = user.Level() != getInstance()._level;
  const int world = Map::isNext() ? map.getWorld(Map::nextLevel())
                    : hasMovedOn  ? user.world()
                                  : user.currentWorld();
  return map.levelsInWorld(world) > 0 ? world : user.world();
}

void MapContainer::initialize() {
  auto& user = Framework::user();
  if (user.anotherWorld()) Map::isNext() = false;  // the player looks at it first
  // Whoever has moved on, or comes back to the game, begins where he stands.
  if (user.Level() != _level && !Map::isNext()) user.setLastLevel(user.Level());
  if (_level == 0 && ShownLevel::isOneBehind()) user.lastLevelwasWon = true;  // just before the game ended
  user.currentWorld = nextWorld();
  user.anotherWorld = false;
  _level = user.Level();
  CommonVariables::MainApp().addEventListener(FwEventType::USER_UPDATED, listener(&MapContainer::onAccount));
  Teleport::withPictures(user.currentWorld(), MC()->alive([this] { addMap(); }));
}

// A win may not have counted, or the player has gone on elsewhere. Then other levels are open.
void MapContainer::onAccount() {
  if (Framework::user().Level() != _level) NextFrameEvent(MC()->alive([this] { rebuild(); }));
}

void MapContainer::addMap() {
  const int world = Framework::user().currentWorld();
  _map = MC()->addChildAt(std::make_shared<Map>(world), 0);
  if (const int left = std::exchange(_world, world); left > 0 && world > left)
    SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::NEW_LOCATION);
  if (!Teleport::hasPictures(world) && std::exchange(_toldOfWorld, world) != world) Teleport::tellOfFailure();
}

void MapContainer::rebuild() {
  hide();
  show();
}

std::shared_ptr<Node> MapContainer::getRoadPoint(int level) const {
  const auto map = _map.lock();
  return map && !map->isDisposed() ? map->getRoadPoint(level) : nullptr;
}

}  // namespace ravelo
