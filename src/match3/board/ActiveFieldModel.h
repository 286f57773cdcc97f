#pragma once

#include <algorithm>

#include "match3/board/FieldCoord.h"

namespace ravelo {

// The part of the board that is in play and on the screen: nine by nine cells round the camera's target.
// Near an edge of the board it gets smaller instead of moving.
class ActiveFieldModel {
 public:
  static constexpr int CAMERA_FOCUS = 4;  // cells on each side of the target

  ActiveFieldModel(int boardWidth, int boardHeight) : _width(boardWidth), _height(boardHeight) {}

  void setTarget(FieldCoord target) {
    topLeft = {std::max(0, target.x - CAMERA_FOCUS), std::max(0, target.y - CAMERA_FOCUS)};
    bottomRight = {std::min(target.x + CAMERA_FOCUS, _width - 1),
                   std::min(target.y + CAMERA_FOCUS, _height - 1)};
  }

  bool isCoordinateActive(int x, int y) const {
    return x >= topLeft.x && x <= bottomRight.x && y >= topLeft.y && y <= bottomRight.y;
  }
  // Where a shuffle gathers the drops: four cells in from the corner, also when the window is smaller.
  FieldCoord center() const { return {topLeft.x + CAMERA_FOCUS, topLeft.y + CAMERA_FOCUS}; }

  FieldCoord topLeft, bottomRight;  // both belong to the window

 private:
  int _width, _height;
};

}  // namespace ravelo
