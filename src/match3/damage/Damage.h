#pragma once

#include <cstdint>

#include "match3/board/CellSet.h"
#include "match3/board/FieldCoord.h"
#include "match3/objects/BaseModel.h"

namespace ravelo {

struct FireFlyData;

// What a damage map does to its targets.
enum class DamageType : std::uint8_t {
  DESTRUCTION,
  DOUBLE_DESTRUCTION,
  TRANSFORM  // gives them another colour or type, and no points
};

// Why damage is being done, for modes that care who started it.
struct DamageInfo {
  ItemModel* master = nullptr;           // the drop that the player moved, or that leads a mix
  ItemModel* slaver = nullptr;           // the other drop of a mix
  const FireFlyData* fireFly = nullptr;  // the diving fire-fly, when that is what hits

  bool isDive() const { return fireFly != nullptr; }
};

// Who hits, as a damage map needs it.
struct DamageMapData {
  FieldCoord center;
  int sizeX = 1, sizeY = 1;  // the cells that the hitting object covers
  ItemColor masterColor = ItemColor::NONE;
  ObjectType slaveType = ObjectType::NONE;  // the second drop of a mix
  ItemColor slaveColor = ItemColor::NONE;
  // Who hits is never its own target. A large blocker may have been hit through another of its cells.
  const BaseModel* model = nullptr;

  static DamageMapData of(const BaseModel& model) {
    const ObjectTraits& traits = model.traits();
    return {.center = model.coord(),
            .sizeX = traits.width,
            .sizeY = traits.height,
            .masterColor = model.color,
            .model = &model};
  }
};

// The cells that have been hit since the last reset: no damage map of the same step takes anything there
// again, whatever kind of damage either does.
class DamagePull {
 public:
  explicit DamagePull(int cells) : _hit(cells) {}

  bool isDamageIn(int cell) const { return _hit.has(cell); }
  void setDamageTo(int cell) { _hit.add(cell); }
  void reset() { _hit.clear(); }

 private:
  CellSet _hit;
};

}  // namespace ravelo
