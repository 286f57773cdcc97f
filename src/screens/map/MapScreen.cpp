#include "screens/map/MapScreen.h"

#include "screens/map/Map.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapContainer.h"
#include "screens/map/MapLivesPanelSB.h"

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

std::shared_ptr<Node> MapScreen::getRoadPoint(int level) {
  return MapContainer::getInstance().getRoadPoint(level);
}

}  // namespace ravelo
