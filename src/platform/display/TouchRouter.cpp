#include "platform/display/TouchRouter.h"

#include <algorithm>
#include <cmath>

#include "platform/display/Layer.h"
#include "platform/loop/Device.h"

namespace ravelo {
namespace {

constexpr int LONGEST_WAIT = 5;      // turns
constexpr int LONGEST_TURN = 3;      // frames: a device that hangs shows nothing meanwhile
constexpr double REACH = 60. / 720;  // of a tap that is repeated; of the window's height

TouchEvent::Path pathOf(Node& node) {
  TouchEvent::Path path;
  for (Node* each = &node; each; each = each->parent())
    path.push_back(each->weak_from_this());
  return path;
}

bool isSame(const std::weak_ptr<Node>& left, const std::weak_ptr<Node>& right) {
  return !left.owner_before(right) && !right.owner_before(left);
}

bool isSame(const TouchEvent::Path& left, const TouchEvent::Path& right) {
  return left.size() == right.size() && (left.empty() || isSame(left.front(), right.front()));
}

bool hasKey(const TouchEvent::Path& path) {
  return std::ranges::any_of(path, [](const auto& part) {
    const auto node = part.lock();
    return node && node->hasHandCursor();
  });
}

// What the player takes for the same thing has the same name: also the next row of a list that moves up.
std::string nameOf(const TouchEvent::Path& path) {
  std::string name;
  for (const auto& part : path)
    if (const auto node = part.lock()) name += node->name + '|';
  return name;
}

}  // namespace

void TouchRouter::setLayers(std::vector<Layer*> layers) {
  _layers = std::move(layers);
}

// Only the latest of several moves matters, and a mouse may report hundreds a second.
void TouchRouter::push(const PointerInput& input) {
  const bool isNewer = !_inputs.empty() && input.kind == PointerInput::Kind::MOVE &&
                       _inputs.back().input.kind == input.kind && _inputs.back().input.finger == input.finger;
  if (isNewer) _inputs.pop_back();
  _inputs.push_back({input, _turn});
}

void TouchRouter::deliver(double seconds) {
  ++_turn;
  _frame += std::clamp(static_cast<int>(std::lround(seconds * Device::FRAMES_PER_SECOND)), 1, LONGEST_TURN);
  bool hasPressActed = false;
  while (!_inputs.empty()) {
    const auto [input, turn] = _inputs.front();
    if (input.kind == PointerInput::Kind::UP && isPressing(input) && hasPressActed) return;
    _inputs.pop_front();
    if (input.kind == PointerInput::Kind::DOWN && _turn - turn > LONGEST_WAIT) continue;
    handle(input);
    hasPressActed |= isPressing(input);
  }
  if (_mouse && !_isPressed && !isSame(placeUnder(*_mouse).path, _hovered.path))
    hover({.position = *_mouse});  // something else has come under it while it rested
}

void TouchRouter::catchUp() {
  while (!_inputs.empty())
    deliver();
}

void TouchRouter::handle(const PointerInput& input) {
  if (_isPressed && !isListening(_pressed.layer)) cancel();
  const bool isMouse = input.finger == PointerInput::MOUSE;
  const bool isPressing = this->isPressing(input);
  switch (input.kind) {
    case PointerInput::Kind::MOVE:
      if (isPressing)
        drag(input, TouchPhase::MOVED);
      else if (isMouse && !_isPressed)
        hover(input);
      break;
    case PointerInput::Kind::DOWN:
      if (isPressing) cancel();
      if (!_isPressed) press(input);
      break;
    case PointerInput::Kind::UP:
      if (!isPressing) break;
      drag(input, TouchPhase::ENDED);
      if (isMouse) hover(input);
      break;
    case PointerInput::Kind::CANCEL:
      if (_isPressed) cancel();
      break;
    case PointerInput::Kind::LEAVE:
      send(std::make_shared<TouchEvent>(Touch{}, TouchEvent::Path{}), _hovered.path);
      _hovered = {};
      _mouse.reset();
      break;
    case PointerInput::Kind::WHEEL:
      turnWheel(input);
      break;
  }
}

void TouchRouter::hover(const PointerInput& input) {
  _mouse = input.position;
  const Place left = std::exchange(_hovered, placeUnder(input.position));
  if (!_hovered.layer) return;
  const Point position = _hovered.layer->toStage(input.position);
  const Touch touch{TouchPhase::HOVER, position, std::exchange(_previous, position)};
  const auto event = std::make_shared<TouchEvent>(touch, _hovered.path);
  const TouchEvent::Path entered = _hovered.path;  // listeners may change what is hovered
  if (isSame(left.path, entered)) return send(event, entered);
  send(event, left.path);
  send(event, entered, left.path);
}

void TouchRouter::press(const PointerInput& input) {
  _pressed = placeUnder(input.position);
  if (!_pressed.layer) return;
  const Point position = _pressed.layer->toStage(input.position);
  _start = position;
  _hold = _pressed.path.front().lock()->fromStage(position);
  _isMeant = isMeant(nameOf(_pressed.path), input.position);
  if (_isMeant) _last = {.isOnKey = hasKey(_pressed.path), .latestFrom = _frame + 2 * SIGHT};
  if (input.finger != PointerInput::MOUSE) hoverOnStage(*_pressed.layer, position);
  _isPressed = true;
  _finger = input.finger;
  _previous = position;
  const TouchEvent::Path path = _pressed.path;
  send(std::make_shared<TouchEvent>(Touch{TouchPhase::BEGAN, position, position, isOnTarget(position)}, path),
       path);
}

void TouchRouter::drag(const PointerInput& input, TouchPhase phase) {
  const Point position = _pressed.layer->toStage(input.position);
  if (phase == TouchPhase::ENDED) {
    _isPressed = false;
    const bool isTap = isNear(_pressed.layer->toWindow(_start), input.position);
    if (isTap && (_last.isOnKey || !_isMeant)) onPressed(nameOf(_pressed.path), input.position, _isMeant);
  } else if (input.finger != PointerInput::MOUSE) {
    hoverOnStage(*_pressed.layer, position);
  }
  const Touch touch{phase, position, std::exchange(_previous, position), isOnTarget(position)};
  const TouchEvent::Path path = _pressed.path;
  send(std::make_shared<TouchEvent>(touch, path), path);
}

void TouchRouter::cancel() {
  _isPressed = false;
  const TouchEvent::Path path = std::move(_pressed.path);
  send(std::make_shared<TouchEvent>(Touch{TouchPhase::ENDED, _previous, _previous}, TouchEvent::Path{}),
       path);
}

void TouchRouter::turnWheel(const PointerInput& input) {
  const Event event(NodeEvent::MOUSE_WHEEL, input.notches);
  for (const auto& part : placeUnder(input.position).path) {
    if (const auto node = part.lock()) _guard.run([&] { node->dispatchEvent(event); });
    if (event.isStopped()) return;
  }
}

TouchRouter::Place TouchRouter::placeUnder(Point pixel) const {
  Place place;
  for (Layer* layer : _layers) {
    if (!isListening(layer)) continue;
    Node* hit = layer->stage().hitTest(layer->toStage(pixel));
    if (!hit) continue;
    place = {layer, pathOf(*hit)};
    if (_shield.stops(*hit)) break;
  }
  return place;
}

bool TouchRouter::isListening(const Layer* layer) const {
  return layer && layer->isRunning() && std::find(_layers.begin(), _layers.end(), layer) != _layers.end();
}

void TouchRouter::hoverOnStage(const Layer& layer, Point position) {
  const TouchEvent::Path stage{layer.stage().weak_from_this()};
  send(std::make_shared<TouchEvent>(Touch{TouchPhase::HOVER, position, position}, stage), stage);
}

void TouchRouter::send(const std::shared_ptr<TouchEvent>& event, const TouchEvent::Path& path,
                       const TouchEvent::Path& haveHeard) {
  event->_isStopped = false;
  const Event record(NodeEvent::TOUCH, Value::native(event));
  for (const auto& part : path) {
    const auto node = part.lock();
    const bool hasHeard = std::any_of(haveHeard.begin(), haveHeard.end(),
                                      [&](const auto& other) { return isSame(other, part); });
    if (!node || hasHeard) continue;
    _guard.run([&] { node->dispatchEvent(record); });
    if (event->_isStopped || record.isStopped()) return;
  }
}

bool TouchRouter::isMeant(std::string_view target, Point pixel) const {
  if (isSeen()) return true;
  return _last.isOnKey && (!isNear(_last.pixel, pixel) || target == _last.target ||
                           nameOf(placeUnder(_last.pixel).path) == _last.target);  // it is still there
}

void TouchRouter::onPressed(std::string_view target, Point pixel, bool isMeant) {
  if (isMeant)
    _last = {true, std::string(target), pixel, _frame + SIGHT, _frame + 2 * SIGHT};
  else
    _last.seenFrom = std::max(_last.seenFrom, std::min(_frame + SIGHT, _last.latestFrom));
}

void TouchRouter::onCovered(int sight) {
  if (!_last.isOnKey || _frame > _last.latestFrom) onInterrupted(sight);
}

void TouchRouter::onInterrupted(int sight) {
  _last = {.isOnKey = false, .seenFrom = _frame + sight};
}

bool TouchRouter::pressByKeyboard(std::string_view target) {
  constexpr Point PLACE{-1e6, -1e6};  // far from all that a finger presses
  const bool isMeant = this->isMeant(target, PLACE);
  onPressed(target, PLACE, isMeant);
  return isMeant;
}

// Whether the finger is still where it came down on the node that was hit, or on another part of that. The
// node may have moved away under it, as the keys of a dialog do that comes in.
bool TouchRouter::isOnTarget(Point position) const {
  const auto target = _pressed.path.front().lock();
  if (!_isMeant || !target || !target->stage()) return false;
  const Node* under = target->stage()->hitTest(target->toStage(_hold) + position - _start);
  return under && under->isInside(*target);
}

// The topmost layer counts in pixels.
bool TouchRouter::isNear(Point from, Point to) const {
  const Point way = to - from;
  return std::hypot(way.x, way.y) <= REACH * _layers.front()->stage().height();
}

bool TouchRouter::wantsHandCursor() const {
  return hasKey(_hovered.path);
}

}  // namespace ravelo
