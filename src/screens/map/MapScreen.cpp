#include "screens/map/MapScreen.h"

#include "screens/map/Map.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapContainer.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/map/RoadPointSB.h"

namespace ravelo {

void MapScreen::show() {
  MapContainer::getInstance().show();
  MapCoinsPanelSB::getInstance().show();
  MapLivesPanelSB::getInstance().show();
}

void MapScreen::hide() {
  MapCoinsPanelSB::getInstance().hide();
  MapLivesPanelSB::getInstance().hide();
  MapContainer::getInstance().hide();
}

void MapScreen::offerNextLevel() {
  Map::isNext() = true;
}

int MapScreen::nextWorld() {
  return MapContainer::nextWorld();
}

// Without the light round it, which breathes.
std::shared_ptr<Node> MapScreen::getRoadPoint(int level) {
  const auto point = std::dynamic_pointer_cast<RoadPointSB>(MapContainer::getInstance().getRoadPoint(level));
  return point ? point->MC() : nullptr;
}

}  // namespace ravelo
