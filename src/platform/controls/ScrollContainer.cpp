#include "platform/controls/ScrollContainer.h"

#include <algorithm>
#include <cmath>

#include "platform/display/Touch.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

constexpr double SLACK = 10;    // a finger may tremble this far before it scrolls
constexpr double FRICTION = 3;  // speed falls by this power of e in a second
constexpr double SLOWEST = 8;   // units a second
constexpr double HASTE = 14;    // a notch's way is left by this power of e in a second
constexpr double BAR_WIDTH = 6;
constexpr double BAR_REACH = 20;  // how far from the edge the bar can be grabbed
constexpr double SHORTEST_BAR = 32;
constexpr float BAR_ALPHA = 0.35F;

}  // namespace

ScrollContainer::ScrollContainer(double width, double height) : _width(width), _height(height) {
  setClip(ownBounds());
  addEventListener(NodeEvent::ENTER_FRAME, listener(&ScrollContainer::onFrame));
  addEventListener(NodeEvent::TOUCH, listener(&ScrollContainer::onTouch));
  addEventListener(NodeEvent::MOUSE_WHEEL, listener(&ScrollContainer::onWheel));
}

ScrollContainer::~ScrollContainer() = default;

void ScrollContainer::scrollTo(double position) {
  _position = std::clamp(position, 0.0, maxPosition());
  arrange();
}

double ScrollContainer::maxPosition() const {
  return std::max(0.0, contentHeight() - _height);
}

double ScrollContainer::contentHeight() const {
  double sum = 0;
  for (const auto& child : children())
    sum += child->height();
  return sum + std::max(0, childCount() - 1) * _gap;
}

void ScrollContainer::setSize(double width, double height) {
  _width = width;
  _height = height;
  setClip(ownBounds());
  scrollTo(_position);
}

void ScrollContainer::setWidth(double width) {
  if (scaleX() != 0) setSize(std::abs(width / scaleX()), _height);
}

void ScrollContainer::setHeight(double height) {
  if (scaleY() != 0) setSize(_width, std::abs(height / scaleY()));
}

void ScrollContainer::arrange() {
  double top = -_position;
  for (const auto& child : children()) {
    // Some nodes stand on a pivot: what counts is where their upper edge comes to lie.
    const double offset = child->y() - child->bounds().y;
    if (const double y = top + offset; y != child->y()) child->setY(y);
    top += child->height() + _gap;
  }
}

bool ScrollContainer::isDragging(const Node& node) {
  for (const Container* above = node.parent(); above; above = above->parent()) {
    const auto* list = dynamic_cast<const ScrollContainer*>(above);
    if (list && (list->_drag == Drag::CONTENT || list->_drag == Drag::BAR)) return true;
  }
  return false;
}

Node* ScrollContainer::hitTest(Point point) {
  if (!isVisible() || !isTouchable() || !ownBounds().contains(point)) return nullptr;
  if (const Rectangle grip = bar(); !grip.isEmpty() && point.x >= _width - BAR_REACH) return this;
  Node* hit = Container::hitTest(point);
  return hit ? hit : this;  // the gaps scroll too
}

void ScrollContainer::onFrame(const Event& event) {
  const double seconds = event.data.toNumber();
  if (_drag == Drag::CONTENT) {
    if (seconds > 0) _speed = (_speed + _travelled / seconds) / 2;
  } else if (_speed != 0) {
    const double before = _position;
    scrollTo(_position + _speed * seconds);
    _speed *= std::exp(-FRICTION * seconds);
    if (std::abs(_speed) < SLOWEST || _position == before) _speed = 0;
  }
  _travelled = 0;
  const double step = std::abs(_wheelWay) < 1 ? _wheelWay : _wheelWay * (1 - std::exp(-HASTE * seconds));
  _wheelWay -= step;
  scrollTo(_position + step);
}

void ScrollContainer::onTouch(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(*this);
  if (!touch) return;
  const Point place = touch->positionIn(*this);
  switch (touch->phase) {
    case TouchPhase::BEGAN:
      _speed = _travelled = _wheelWay = 0;
      _start = place.y;
      _drag = place.x >= _width - BAR_REACH && !bar().isEmpty() ? Drag::BAR : Drag::WAITING;
      break;
    case TouchPhase::MOVED: {
      const double moved = touch->movementIn(*this).y;
      if (_drag == Drag::WAITING && std::abs(place.y - _start) > SLACK && maxPosition() > 0)
        _drag = Drag::CONTENT;
      if (_drag == Drag::CONTENT) {
        _travelled -= moved;
        scrollTo(_position - moved);
      } else if (_drag == Drag::BAR) {
        scrollTo(_position + moved * maxPosition() / std::max(1.0, _height - bar().height));
      }
      break;
    }
    case TouchPhase::ENDED:
      _drag = Drag::NONE;
      break;
    default:
      break;
  }
}

void ScrollContainer::onWheel(const Event& event) {
  _speed = 0;
  const double goal = _position + _wheelWay - event.data.toNumber() * _wheelStep;
  _wheelWay = std::clamp(goal, 0.0, maxPosition()) - _position;
}

Rectangle ScrollContainer::bar() const {
  const double content = contentHeight();
  if (content <= _height) return {};
  const double length = std::clamp(_height * _height / content, std::min(SHORTEST_BAR, _height), _height);
  const double top = (_height - length) * std::min(1.0, _position / (content - _height));
  return {_width - BAR_WIDTH, top, BAR_WIDTH, length};
}

void ScrollContainer::draw(Renderer& renderer, const DrawState& state) {
  Container::draw(renderer, state);
  const Rectangle grip = bar();
  if (grip.isEmpty() || state.isSilhouette) return;
  DrawState faint = state;
  faint.alpha *= BAR_ALPHA;
  // Without its four corners it looks round.
  const double corner = BAR_WIDTH / 4;
  renderer.drawRectangle({grip.x, grip.y + corner, grip.width, grip.height - 2 * corner}, faint);
  for (const double y : {grip.y, grip.bottom() - corner})
    renderer.drawRectangle({grip.x + corner, y, grip.width - 2 * corner, corner}, faint);
}

}  // namespace ravelo
