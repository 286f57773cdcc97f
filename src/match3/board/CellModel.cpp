#include "match3/board/CellModel.h"

#include <algorithm>

#include "match3/level/Portal.h"
#include "match3/spawn/SpawnPoint.h"

namespace ravelo {

BlockerModel* CellModel::getBlockerByType(ObjectType type) const {
  for (BlockerModel* blocker : blockers)
    if (blocker->type == type) return blocker;
  return nullptr;
}

BlockerModel* CellModel::getBlockerByRootType(ObjectType rootType) const {
  for (BlockerModel* blocker : blockers)
    if (blocker->traits().rootType == rootType) return blocker;
  return nullptr;
}

bool CellModel::isEnabledForSpawn() const {
  return !item && !inMove && !closed && !blocked && !antimove && spawn();
}

bool CellModel::spawn() const {
  return std::any_of(_spawnPoints.begin(), _spawnPoints.end(),
                     [](const SpawnPoint* point) { return point->isActive(); });
}

bool CellModel::portalIn() const {
  return std::any_of(_portals.begin(), _portals.end(),
                     [this](const Portal* portal) { return portal->isIn(direction); });
}

}  // namespace ravelo
