#pragma once

#include <memory>
#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class ActionStep;
class Match3Logic;

// Moves the active window over a board that is larger than the screen. It is asked whenever the board has
// come to rest, and moves at most once each time. Each type of level has its own way; see create.
class CameraModel {
 public:
  // The window stands on the first target afterwards.
  explicit CameraModel(Match3Logic& level);
  virtual ~CameraModel() = default;
  // By the type of the level: on to the next target when nothing of the goal is left in the window, after the
  // drops that have to travel, or not at all.
  static std::unique_ptr<CameraModel> create(Match3Logic& level);

  FieldCoord getCurrentCameraTarget() const { return _targets[_current]; }

  // False: the camera has started a life cycle of its own first, at whose end it will be asked again.
  virtual bool beforeMove() { return true; }
  // Moves the window and adds a record, or does neither.
  virtual void makeMove(ActionStep&) {}

 protected:
  // The window goes along at once, before the record is played.
  void moveTo(std::size_t target, ActionStep& step);

  Match3Logic& _level;
  const std::vector<FieldCoord>& _targets;
  std::size_t _current = 0;
};

}  // namespace ravelo
