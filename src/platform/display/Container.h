#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/display/Node.h"

namespace ravelo {

struct Graveyard;

// A node that holds others and moves, scales, fades, clips and filters them together. Later children are
// drawn over earlier ones.
class Container : public Node {
 public:
  Container();
  ~Container() override;

  // Puts a node on top, or at an index (0 lies beneath all). One that has another parent moves here, with
  // events for leaving and entering; one that is here already only changes its place.
  template <class Child>
  std::shared_ptr<Child> addChild(std::shared_ptr<Child> child) {
    insertChild(child, childCount());
    return child;
  }
  template <class Child>
  std::shared_ptr<Child> addChildAt(std::shared_ptr<Child> child, int index) {
    insertChild(child, index);
    return child;
  }
  // The new child takes the old one's place in the order; the old one is handed over.
  std::shared_ptr<Node> replaceChild(const Node& old, const std::shared_ptr<Node>& child);
  void setChildIndex(const Node& child, int index);

  // Hands the child over. Null if it is no child of this container.
  std::shared_ptr<Node> removeChild(const Node& child, bool dispose = false);
  void removeChildren(bool dispose = false);

  int childCount() const { return static_cast<int>(_children.size()); }
  const std::shared_ptr<Node>& childAt(int index) const { return _children.at(std::size_t(index)); }
  int indexOf(const Node& child) const;  // -1 if it is no child of this container
  // The lowest direct child of that name, or null.
  std::shared_ptr<Node> childNamed(std::string_view childName) const;
  template <class Kind>
  std::shared_ptr<Kind> childNamed(std::string_view childName) const {
    return std::dynamic_pointer_cast<Kind>(childNamed(childName));
  }
  const std::vector<std::shared_ptr<Node>>& children() const { return _children; }

  // The children cannot be hit one by one: touches mean the container.
  void setOneTarget(bool oneTarget) { _isOneTarget = oneTarget; }

  // One that is pressed is drawn a little smaller. Touches find it where it was.
  bool isPressed() const { return _isPressed; }
  void setPressed(bool pressed) { _isPressed = pressed; }

  void dispose() override;
  Node* hitTest(Point point) override;
  Rectangle boundsUnder(const Matrix& matrix) const override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  friend class Node;
  friend class Stage;

  Container* asContainer() override { return this; }
  void insertChild(const std::shared_ptr<Node>& child, int index);
  void detach(Node& child);

  std::vector<std::shared_ptr<Node>> _children;
  std::weak_ptr<Graveyard> _graveyard;  // of the stage it was on last
  bool _isOneTarget = false;
  bool _isPressed = false;
};

}  // namespace ravelo
