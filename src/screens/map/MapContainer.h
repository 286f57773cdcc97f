#pragma once

#include <memory>

#include "screens/map/MapHooks.h"
#include "ui/dialogs/UIContainer.h"

namespace ravelo {

class Map;

// The screen that holds the map. What it leaves to others stands in MapHooks. Each time it opens it makes a
// new one, of the world that the player looks at; a win may have led into another.
class MapContainer : public UIContainer {
 public:
  static MapContainer& getInstance() { return instanceOf<MapContainer>(); }
  MapContainer();

  // With the panels round it.
  static void showAll();
  static void hideAll();
  // The player wants to go on with the level after the last one: the map offers it when it opens.
  static void offerNextLevel();
  // The world that it shows when it opens: of the level that the player wants, or has reached since; else the
  // one that he saw last.
  static int nextWorld();
  void rebuild();
  // Where a level stands on the map. None while the map is away, and for levels of other worlds.
  std::shared_ptr<Node> getRoadPoint(int level) const;

 private:
  void initialize() override;
  void onAccount();
  void addMap();

  std::weak_ptr<Map> _map;
  int _world = 0;        // that it showed last
  int _toldOfWorld = 0;  // whose pictures could not be loaded
  int _level = 0;        // the furthest one when the map opened
};

}  // namespace ravelo
