/*
 * Takes new models from the level's arenas and fills in what the traits of their type say, with
 * timed drops going through the same path as plain ones.
 */
#include "match3/objects/ModelFactory.h"

namespace ravelo {

ItemModel& ModelFactory::createItem(ObjectType type, ItemColor color) {
  ItemModel& item = _items.make();
  item.type = type;
  // An uncoloured kind keeps the colour that a fresh model starts with.
  if (traits(type).colored) item.color = color;
  return item;
}

ItemModel& ModelFactory::createTimed(ObjectType type, ItemColor color, int delay) {
  const ObjectType twin = traits(type).timedTwin;
  ItemModel& item = createItem(twin == ObjectType::NONE ? ObjectType::TIMED_DEFAULT : twin, color);
  item.detonationDelay = delay;
  return item;
}

BlockerModel& ModelFactory::createBlocker(ObjectType type) {
  BlockerModel& blocker = _blockers.make();
  blocker.type = type;
  blocker.lives = traits(type).lives;
  return blocker;
}

}  // namespace ravelo
