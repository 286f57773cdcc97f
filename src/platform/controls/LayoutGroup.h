#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/display/Container.h"

namespace ravelo {

// Places its children by a rule: below one another, side by side, or each at a distance from the group's
// edges. It does so once a frame while it is on the screen, and at once when arrange() is called.
class LayoutGroup : public Container {
 public:
  enum class Kind { VERTICAL, HORIZONTAL, ANCHOR };
  // Distances of a child's edges from those of the group. Of two opposite ones that are both set, the child
  // is stretched between them. The center's are distances from the group's middle.
  struct Anchor {
    std::optional<double> left = {}, top = {}, right = {}, bottom = {}, centerX = {}, centerY = {};
  };

  explicit LayoutGroup(Kind kind);

  // The size to align to; without one, a group is as large as its children.
  void setSize(double width, double height);
  void setGap(double gap) { _gap = gap; }
  // Where children stand across the group's direction, and all of them together along it.
  void setAlign(HorizontalAlign horizontal, VerticalAlign vertical);
  // Close the gaps that invisible children leave.
  void setSkipInvisible(bool skip) { _skipInvisible = skip; }
  void setAnchor(const std::shared_ptr<Node>& child, const Anchor& anchor);

  void arrange();

  Rectangle ownBounds() const override { return {0, 0, _width, _height}; }

 private:
  void stack();
  void anchor();

  Kind _kind;
  double _width = 0;
  double _height = 0;
  double _gap = 0;
  HorizontalAlign _horizontal = HorizontalAlign::LEFT;
  VerticalAlign _vertical = VerticalAlign::TOP;
  bool _skipInvisible = false;
  std::vector<std::pair<std::weak_ptr<Node>, Anchor>> _anchors;
};

}  // namespace ravelo
