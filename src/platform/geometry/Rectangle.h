#pragma once

#include <algorithm>

#include "platform/geometry/Point.h"

namespace ravelo {

// An upright rectangle. Its left and top edges belong to it, its right and bottom edges do not.
struct Rectangle {
  double x = 0;
  double y = 0;
  double width = 0;
  double height = 0;

  double right() const { return x + width; }
  double bottom() const { return y + height; }
  Point center() const { return {x + width / 2, y + height / 2}; }
  bool isEmpty() const { return !(width > 0 && height > 0); }

  bool contains(Point point) const {
    return point.x >= x && point.y >= y && point.x < right() && point.y < bottom();
  }
  bool contains(const Rectangle& other) const {
    return other.x >= x && other.y >= y && other.right() <= right() && other.bottom() <= bottom();
  }
  // Touching edges do not count.
  bool intersects(const Rectangle& other) const {
    return other.x < right() && x < other.right() && other.y < bottom() && y < other.bottom();
  }
  // Empty where the two do not meet.
  Rectangle intersection(const Rectangle& other) const {
    const double left = std::max(x, other.x);
    const double top = std::max(y, other.y);
    return {left, top, std::max(0.0, std::min(right(), other.right()) - left),
            std::max(0.0, std::min(bottom(), other.bottom()) - top)};
  }
  // The smallest rectangle around both.
  Rectangle united(const Rectangle& other) const {
    const double left = std::min(x, other.x);
    const double top = std::min(y, other.y);
    return {left, top, std::max(right(), other.right()) - left, std::max(bottom(), other.bottom()) - top};
  }
  // Moves every edge outward; a negative border moves them inward.
  Rectangle grown(double border) const {
    return {x - border, y - border, width + 2 * border, height + 2 * border};
  }

  bool operator==(const Rectangle&) const = default;
};

}  // namespace ravelo
