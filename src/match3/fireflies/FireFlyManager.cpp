#include "match3/fireflies/FireFlyManager.h"

namespace ravelo {

void FireFlyData::flyTo(FieldCoord) {}
void FireFlyData::nextStep() {}
void FireFlyManager::takeOff(FieldCoord, ObjectType, ItemColor, bool) {}
void FireFlyManager::addSprayer(std::vector<FieldCoord>) {}
void FireFlyManager::trackMarkedTargets() {}
void FireFlyManager::moveToDive() {}
std::optional<FireFlyData> FireFlyManager::getNextDiver() {
  return std::nullopt;
}
void FireFlyManager::tick(ActionStep&) {}

}  // namespace ravelo
