/*
 * Keeps two counters for each listed kind, one for entries switched on and one for those switched
 * off, and gives a spawn point its colours and its first drops. Switching moves one entry between
 * the counters, so their sum stays the same.
 */
#include "match3/spawn/SpawnPoint.h"

#include <algorithm>
#include <numeric>

#include "match3/level/LevelConfig.h"
#include "match3/spawn/WeightedColorGenerator.h"

namespace ravelo {

SpawnPointAmmunitionPack::SpawnPointAmmunitionPack(std::span<const ObjectType> types)
    : _everything(types.empty()) {
  // A list with no root kind in it leaves nothing to make, unlike an empty list.
  for (const ObjectType type : types)
    if (traits(type).rootKind) ++_active[place(type)];
}

bool SpawnPointAmmunitionPack::hasActiveAmmunition() const {
  return _everything || std::accumulate(_active.begin(), _active.end(), 0) > 0;
}

void SpawnPointAmmunitionPack::activateAmmunition(ObjectType type) {
  if (!hasInactiveAmmunitionOfType(type)) return;
  --_inactive[place(type)];
  ++_active[place(type)];
}

void SpawnPointAmmunitionPack::deactivateAmmunition(ObjectType type) {
  if (_everything || !hasActiveAmmunitionOfType(type)) return;
  --_active[place(type)];
  ++_inactive[place(type)];
}

SpawnPoint::SpawnPoint(const SpawnPointData& data, WeightedColorGenerator& colors)
    : ammunition(data.ammunition),
      _coordinate(data.coordinate),
      _normal(data.normal.value_or(Normal{0, 1})),
      _colors(data.colors),
      _reel(data.reel),
      _generator(&colors) {}

ItemColor SpawnPoint::getRandomColor(ItemColor excluded) const {
  constexpr int MAX_DRAWS = 100;
  // A point whose only colour is the excluded one fails all 100 draws and then gives that colour
  // after all.
  for (int draw = 0; draw < MAX_DRAWS; ++draw) {
    const ItemColor color = _generator->getRandomColor();
    const bool allowed = _colors.empty() || std::find(_colors.begin(), _colors.end(), color) != _colors.end();
    if (allowed && color != excluded) return color;
  }
  return _colors.empty() ? colorFromId(1) : _colors.front();
}

const ReelItem* SpawnPoint::takeFromReel() {
  if (_reel.empty()) return nullptr;
  // The reel is only a view, so the level's description has to outlive the point and the returned
  // pointer.
  const ReelItem& next = _reel.front();
  _reel = _reel.subspan(1);
  return &next;
}

}  // namespace ravelo
