#include "screens/map/MapContainer.h"

#include <utility>

#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/level/LocationList.h"
#include "screens/map/Map.h"
#include "screens/map/RoadPointSB.h"
#include "screens/map/Teleport.h"

namespace ravelo {

MapContainer::MapContainer() : UIContainer({.scene = SceneLayer::PRIMARY, .index = 5}) {
  soundShow = soundHide = "";
}

void MapContainer::initialize() {
  auto& user = Framework::user();
  // Whoever comes back to the game begins where he stands.
  if (!std::exchange(_hasShown, true) && !Map::isNext()) user.setLastLevel(user.Level());
  if (LocationList::getInstance().levelsInWorld(user.currentWorld()) == 0) user.currentWorld = user.world();

  const bool hasMovedOn = user.anotherWorld() && user.currentWorld() != user.world();
  user.anotherWorld = false;
  if (hasMovedOn) return Teleport::loadWorld(user.world(), user.Level());
  Teleport::withPictures(user.currentWorld(), MC()->alive([this] { addMap(); }));
}

void MapContainer::addMap() {
  const int world = Framework::user().currentWorld();
  _map = MC()->addChildAt(std::make_shared<Map>(world), 0);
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
