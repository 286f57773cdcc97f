#pragma once

#include <span>

#include "base/Lifetime.h"
#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"

namespace ravelo {

class BubbleMain;
class Event;
struct BlockerModel;
struct ItemModel;

// Lets administrators look round in a level and change its board:
//
//   arrows          move the board by a cell
//   T               writes into the log what the animator waits for
//   Ctrl and press  shows a wave
//   wheel           makes the drop under the mouse one of the next type (up) or colour (down)
//   1 to 4 + wheel  puts the next blocker of a list on the cell: hidden things, layers, blocks, locks
class AdminInput : public Lifetime {
 public:
  explicit AdminInput(BubbleMain& scene);

 private:
  void onKeyDown(const Event& event);
  void onKeyUp(const Event& event);
  void onTouch(const Event& event);
  void onWheel(const Event& event);
  void changeDrop(const ItemModel& drop, ObjectType type, ItemColor color);
  void changeBlocker(std::span<const ObjectType> types);
  void removeBlocker(BlockerModel& blocker);
  void addBlocker(ObjectType type);

  BubbleMain& _scene;
  FieldCoord _cell{-1, -1};  // under the mouse
  int _heldDigit = 0;
  bool _isCtrlHeld = false;
};

}  // namespace ravelo
