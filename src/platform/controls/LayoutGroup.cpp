#include "platform/controls/LayoutGroup.h"

#include <algorithm>

namespace ravelo {
namespace {

// Moves a node so that the upper left corner of what it shows comes to lie there.
void moveTo(Node& node, double left, double top) {
  const Rectangle bounds = node.bounds();
  const double x = node.x() + left - bounds.x;
  const double y = node.y() + top - bounds.y;
  if (x != node.x()) node.setX(x);
  if (y != node.y()) node.setY(y);
}

double aligned(double room, int position) {
  return room * position / 2;
}

}  // namespace

LayoutGroup::LayoutGroup(Kind kind) : _kind(kind) {
  addEventListener(NodeEvent::ENTER_FRAME, listener(&LayoutGroup::arrange));
}

void LayoutGroup::setSize(double width, double height) {
  _width = width;
  _height = height;
}

void LayoutGroup::setAlign(HorizontalAlign horizontal, VerticalAlign vertical) {
  _horizontal = horizontal;
  _vertical = vertical;
}

void LayoutGroup::setAnchor(const std::shared_ptr<Node>& child, const Anchor& anchor) {
  std::erase_if(_anchors,
                [&](const auto& known) { return known.first.expired() || known.first.lock() == child; });
  _anchors.emplace_back(child, anchor);
}

void LayoutGroup::arrange() {
  _kind == Kind::ANCHOR ? anchor() : stack();
}

void LayoutGroup::stack() {
  const bool isColumn = _kind == Kind::VERTICAL;
  const auto counts = [this](const Node& child) { return child.isVisible() || !_skipInvisible; };
  double length = -_gap;
  double widest = 0;
  for (const auto& child : children()) {
    if (!counts(*child)) continue;
    length += (isColumn ? child->height() : child->width()) + _gap;
    widest = std::max(widest, isColumn ? child->width() : child->height());
  }
  const int along = static_cast<int>(isColumn ? static_cast<int>(_vertical) : static_cast<int>(_horizontal));
  const int across = static_cast<int>(isColumn ? static_cast<int>(_horizontal) : static_cast<int>(_vertical));
  const double room = isColumn ? _height : _width;
  const double roomAcross = (isColumn ? _width : _height) > 0 ? (isColumn ? _width : _height) : widest;

  double place = room > 0 ? aligned(room - length, along) : 0;
  for (const auto& child : children()) {
    if (!counts(*child)) continue;
    if (isColumn) {
      moveTo(*child, aligned(roomAcross - child->width(), across), place);
      place += child->height() + _gap;
    } else {
      moveTo(*child, place, aligned(roomAcross - child->height(), across));
      place += child->width() + _gap;
    }
  }
}

void LayoutGroup::anchor() {
  for (const auto& [weak, anchor] : _anchors) {
    const auto child = weak.lock();
    if (!child || child->parent() != this) continue;
    if (anchor.left && anchor.right) child->setWidth(std::max(0.0, _width - *anchor.left - *anchor.right));
    if (anchor.top && anchor.bottom) child->setHeight(std::max(0.0, _height - *anchor.top - *anchor.bottom));
    const Rectangle bounds = child->bounds();
    const auto along = [](const std::optional<double>& near, const std::optional<double>& far,
                          const std::optional<double>& middle, double room, double size, double now) {
      if (near) return *near;
      if (far) return room - *far - size;
      if (middle) return (room - size) / 2 + *middle;
      return now;
    };
    moveTo(*child, along(anchor.left, anchor.right, anchor.centerX, _width, bounds.width, bounds.x),
           along(anchor.top, anchor.bottom, anchor.centerY, _height, bounds.height, bounds.y));
  }
}

}  // namespace ravelo
