#pragma once

#include "match3/memory/Arena.h"
#include "match3/objects/BaseModel.h"

namespace ravelo {

// Makes the drops and blockers of one level and keeps every one of them until the level ends.
class ModelFactory {
 public:
  // Colourless kinds take no colour, whatever is asked for.
  ItemModel& createItem(ObjectType type, ItemColor color);
  // The drop's twin with a countdown; kinds without one give a plain timed drop.
  ItemModel& createTimed(ObjectType type, ItemColor color, int delay);
  BlockerModel& createBlocker(ObjectType type);

 private:
  Arena<ItemModel> _items;
  Arena<BlockerModel> _blockers;
};

}  // namespace ravelo
