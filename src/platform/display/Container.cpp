#include "platform/display/Container.h"

#include <algorithm>
#include <stdexcept>

#include "platform/display/Stage.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

constexpr double PRESSED_SCALE = 0.95;

}  // namespace

Container::Container() = default;

Container::~Container() {
  for (const auto& child : _children)
    child->_parent = nullptr;  // whoever else holds one may keep it
}

void Container::insertChild(const std::shared_ptr<Node>& child, int index) {
  if (!child) throw std::invalid_argument("A container cannot hold nothing");
  if (child->_parent == this) return setChildIndex(*child, index);
  if (isInside(*child)) throw std::invalid_argument("A node cannot stand inside itself");

  child->removeFromParent();
  if (child->_parent) return;  // a listener to its leaving has given it another place
  const auto place = std::clamp(index, 0, childCount());  // listeners may have changed the children
  _children.insert(_children.begin() + place, child);
  child->_parent = this;
  if (stage()) Stage::enter(*child, *stage());
}

std::shared_ptr<Node> Container::replaceChild(const Node& old, const std::shared_ptr<Node>& child) {
  const int index = indexOf(old);
  if (index < 0) return nullptr;
  auto removed = removeChild(old);
  insertChild(child, index);
  return removed;
}

void Container::setChildIndex(const Node& child, int index) {
  const int from = indexOf(child);
  if (from < 0) return;
  const int to = std::clamp(index, 0, childCount() - 1);
  const auto first = _children.begin();
  if (from < to)
    std::rotate(first + from, first + from + 1, first + to + 1);
  else
    std::rotate(first + to, first + from, first + from + 1);
}

std::shared_ptr<Node> Container::removeChild(const Node& child, bool dispose) {
  const int index = indexOf(child);
  return index < 0 ? nullptr : std::shared_ptr(childAt(index))->removeFromParent(dispose);
}

void Container::removeChildren(bool dispose) {
  const auto children = _children;
  for (auto child = children.rbegin(); child != children.rend(); ++child)
    if ((*child)->_parent == this) (*child)->removeFromParent(dispose);
}

// The last step of leaving, after everybody has been told.
void Container::detach(Node& child) {
  const auto place = _children.begin() + indexOf(child);
  if (const auto graveyard = _graveyard.lock()) graveyard->nodes.push_back(*place);
  const auto kept = std::move(*place);
  _children.erase(place);
  child._parent = nullptr;
  if (child._stage) Stage::forget(child);
}

int Container::indexOf(const Node& child) const {
  if (child._parent != this) return -1;
  const auto found = std::find_if(_children.rbegin(), _children.rend(),
                                  [&](const auto& candidate) { return candidate.get() == &child; });
  return static_cast<int>(_children.rend() - found) - 1;
}

std::shared_ptr<Node> Container::childNamed(std::string_view childName) const {
  const auto found = std::find_if(_children.begin(), _children.end(),
                                  [&](const auto& child) { return child->name == childName; });
  return found == _children.end() ? nullptr : *found;
}

void Container::dispose() {
  if (isDisposed()) return;
  const auto self = removeFromParent();
  const auto children = _children;
  for (auto child = children.rbegin(); child != children.rend(); ++child)
    if ((*child)->_parent == this) (*child)->dispose();
  removeChildren();
  Node::dispose();
}

Node* Container::hitTest(Point point) {
  if (!lets(point)) return nullptr;
  for (auto child = _children.rbegin(); child != _children.rend(); ++child) {
    const Matrix& matrix = (*child)->matrix();
    if (!matrix.isInvertible()) continue;
    if (Node* hit = (*child)->hitTest(matrix.inverse() * point)) return _isOneTarget ? this : hit;
  }
  return ownBounds().contains(point) ? this : nullptr;
}

Rectangle Container::boundsUnder(const Matrix& matrix) const {
  std::optional<Rectangle> all;
  const auto add = [&](const Rectangle& part) {
    if (part.width > 0 || part.height > 0) all = all ? all->united(part) : part;
  };
  add(matrix.boundsOf(ownBounds()));
  for (const auto& child : _children)
    add(child->boundsUnder(matrix * child->matrix()));
  if (!all) return {matrix.tx, matrix.ty, 0, 0};
  return clip() ? all->intersection(matrix.boundsOf(*clip())) : *all;
}

void Container::draw(Renderer& renderer, const DrawState& state) {
  DrawState own = state;
  if (_isPressed) {
    const Point center = boundsUnder({}).center();
    own.matrix = own.matrix * Matrix::translation(center.x, center.y) *
                 Matrix::scaling(PRESSED_SCALE, PRESSED_SCALE) * Matrix::translation(-center.x, -center.y);
  }
  for (const auto& child : _children)
    child->render(renderer, own);
}

}  // namespace ravelo
