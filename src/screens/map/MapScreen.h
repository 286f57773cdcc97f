#pragma once

#include <memory>

#include "screens/map/MapHooks.h"

namespace ravelo {

class Node;

// The map with the panels round it, as other screens see it. What it leaves to them stands in MapHooks.
namespace MapScreen {

void show();
void hide();

// The player wants to go on with the level after the last one: the map offers it when it opens.
void offerNextLevel();
int nextWorld();  // that it shows when it opens
// None while the map is away, and for levels of other worlds.
std::shared_ptr<Node> getRoadPoint(int level);

}  // namespace MapScreen

}  // namespace ravelo
