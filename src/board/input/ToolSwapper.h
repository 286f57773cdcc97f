#pragma once

#include <memory>
#include <optional>

#include "base/Lifetime.h"
#include "board/input/CursorController.h"
#include "match3/board/FieldCoord.h"

namespace ravelo {

class BubbleMain;
class Event;
class ItemView;
struct Match3Event;

// Swaps drops: one press chooses a drop and the next one its neighbour, or the finger pushes the chosen drop
// half a cell to a side.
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
  void tap(std::shared_ptr<ItemView> target);
  bool isRefused(FieldCoord cell) const;
  void select(const std::shared_ptr<ItemView>& drop);
  void unselect();
  void listenForSwipe(bool listens);

  BubbleMain& _scene;
  std::weak_ptr<ItemView> _selected;
  FieldCoord _marked;  // the cell under the mark
  bool _isMarked = false;
};

}  // namespace ravelo
