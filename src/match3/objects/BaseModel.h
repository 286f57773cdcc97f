#pragma once

#include <cstdint>

#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"

namespace ravelo {

// What a record remembers of an object, so that its picture is found after the board has moved on.
struct FieldObjectData {
  std::int16_t x = 0, y = 0;
  ObjectType type = ObjectType::NONE;
  ItemColor color = ItemColor::NONE;

  friend bool operator==(const FieldObjectData&, const FieldObjectData&) = default;
};

// One thing on the board: a drop or a blocker. How it behaves is written in the traits of its type; only
// what differs from its fellows is stored.
struct BaseModel {
  ObjectType type = ObjectType::NONE;
  ItemColor color = ItemColor::NONE;
  std::int16_t x = 0, y = 0;  // its cell; the top left one of an object that covers several
  std::int16_t lives = 1;     // hits left
  bool saved = false;         // a bubble that has reached a save line

  const ObjectTraits& traits() const { return ravelo::traits(type); }
  bool isDrop() const { return traits().isDrop; }
  FieldCoord coord() const { return {x, y}; }
  FieldObjectData getFieldObjectData() const { return {x, y, type, color}; }
};

struct ItemModel : BaseModel {
  bool inMove = false;               // fell, slid or was spawned in the running step
  std::int32_t detonationDelay = 0;  // steps until a timed drop goes off

  bool canBeActivated() const { return traits().activated && detonationDelay == 0; }
  bool detonates() const { return traits().timed && detonationDelay <= 0; }
};

struct BlockerModel : BaseModel {};

// None for an object of the other kind, and for none.
inline ItemModel* asItem(BaseModel* model) {
  return model && model->isDrop() ? static_cast<ItemModel*>(model) : nullptr;
}
inline const ItemModel* asItem(const BaseModel* model) {
  return model && model->isDrop() ? static_cast<const ItemModel*>(model) : nullptr;
}
inline BlockerModel* asBlocker(BaseModel* model) {
  return model && !model->isDrop() ? static_cast<BlockerModel*>(model) : nullptr;
}

}  // namespace ravelo
