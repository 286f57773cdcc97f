#pragma once

#include <memory>
#include <optional>

#include "base/Lifetime.h"
#include "board/input/CursorController.h"
#include "match3/board/FieldCoord.h"
#include "platform/geometry/Point.h"

namespace ravelo {

class BubbleMain;
class Event;
class ItemView;
struct Match3Event;
struct Touch;

// Swaps drops. A press marks one; what the finger does then decides. Let go in place, it was a tap: the drop
// stays chosen for the next tap, which may be on its neighbour. Moved half a cell to a side, the finger
// pushes the drop there. A push that leads to nothing leaves no mark.
class ToolSwapper : public ICursorTool, public Lifetime {
 public:
  explicit ToolSwapper(BubbleMain& scene) : _scene(scene) {}

  void start() override;
  void stop() override;
  void reset() override { unselect(); }

  std::optional<FieldCoord> selected() const;  // none also when the chosen drop is gone

 private:
  void onDropClick(const Match3Event& event);
  void onBlockerClick(const Match3Event& event);
  void onTouch(const Event& event);
  void onMove(const Touch& touch);
  void tap();
  void push(FieldCoord from, FieldCoord to);
  bool isRefused(FieldCoord cell) const;
  bool swap(FieldCoord from, FieldCoord to);
  void select(const std::shared_ptr<ItemView>& drop);
  void unselect();
  void followFinger(bool follows);

  BubbleMain& _scene;
  std::weak_ptr<ItemView> _selected;

  // Of the press that goes on.
  std::optional<FieldCoord> _chosenBefore;
  std::optional<Point> _start;  // where the finger came down on the board, once it has moved
  bool _isFollowed = false, _isPush = false;
};

}  // namespace ravelo
