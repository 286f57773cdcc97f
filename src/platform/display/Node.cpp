#include "platform/display/Node.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <numbers>
#include <utility>

#include "platform/display/Container.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Renderer.h"

namespace ravelo {
namespace {

// By a distance in the parent's space.
Matrix movedIn(const Matrix& parent, Matrix matrix, double x, double y) {
  matrix.tx += parent.a * x + parent.c * y;
  matrix.ty += parent.b * x + parent.d * y;
  return matrix;
}

}  // namespace

Node::Node() = default;

Node::~Node() = default;

void Node::setX(double x) {
  _x = x;
  _matrixIsOld = true;
}

void Node::setY(double y) {
  _y = y;
  _matrixIsOld = true;
}

void Node::setPosition(double x, double y) {
  setX(x);
  setY(y);
}

void Node::setScaleX(double scale) {
  _scaleX = scale;
  _matrixIsOld = true;
}

void Node::setScaleY(double scale) {
  _scaleY = scale;
  _matrixIsOld = true;
}

void Node::setScale(double scale) {
  setScaleX(scale);
  setScaleY(scale);
}

void Node::setRotation(double radians) {
  const bool isInRange = std::abs(radians) <= std::numbers::pi;
  _rotation = isInRange ? radians : std::remainder(radians, 2 * std::numbers::pi);
  _matrixIsOld = true;
}

void Node::setPivot(double x, double y) {
  _pivotX = x;
  _pivotY = y;
  _matrixIsOld = true;
}

void Node::alignPivot(HorizontalAlign horizontal, VerticalAlign vertical) {
  const Rectangle content = boundsUnder(Matrix{});
  const auto share = [](auto align) { return static_cast<int>(align) / 2.0; };
  setPivot(content.x + content.width * share(horizontal), content.y + content.height * share(vertical));
}

double Node::width() const {
  return bounds().width;
}

double Node::height() const {
  return bounds().height;
}

// Measured at scale 1: a node that was squeezed to nothing finds its size again.
void Node::setWidth(double width) {
  const double unscaled = boundsUnder(matrixWith(1, _scaleY)).width;
  if (unscaled > 0) setScaleX(width / unscaled);
}

void Node::setHeight(double height) {
  const double unscaled = boundsUnder(matrixWith(_scaleX, 1)).height;
  if (unscaled > 0) setScaleY(height / unscaled);
}

void Node::setAlpha(double alpha) {
  _alpha = static_cast<float>(std::clamp(alpha, 0.0, 1.0));
}

void Node::setSaturation(double saturation) {
  _filter.saturation = static_cast<float>(saturation);
  updateFilter();
}

void Node::setBrightness(double brightness) {
  _filter.brightness = static_cast<float>(brightness);
  updateFilter();
}

// A share of each pixel stays; the rest becomes the colour at the pixel's lightness. Tint and saturation
// together give exactly that for a grey; any other colour comes out too grey.
void Node::setDye(Color color, double strength) {
  const double kept = 1 - std::clamp(strength, 0.0, 1.0);
  const auto share = [&](std::uint32_t channel) { return kept + (1 - kept) * channel / 255; };
  const auto channel = [&](std::uint32_t value) {
    return static_cast<Color>(std::lround(share(value) * 255));
  };
  const double all = (share(redOf(color)) + share(greenOf(color)) + share(blueOf(color))) / 3;
  _filter.tint = channel(redOf(color)) << 16 | channel(greenOf(color)) << 8 | channel(blueOf(color));
  _filter.dyeSaturation = all > 0 ? static_cast<float>(kept / all - 1) : 0;
  updateFilter();
}

void Node::setShadow(double offsetX, double offsetY, Color color, double alpha, double blur) {
  _filter.shadow = {static_cast<float>(offsetX), static_cast<float>(offsetY), static_cast<float>(blur),
                    static_cast<float>(alpha), color};
  updateFilter();
}

void Node::setGlow(Color color, double width, double alpha) {
  setShadow(0, 0, color, alpha, width);
}

void Node::clearFilter() {
  _filter = {};
}

void Node::updateFilter() {
  _filter.isSet = _filter.saturation != 0 || _filter.brightness != 0 || _filter.tint != WHITE ||
                  _filter.dyeSaturation != 0 || _filter.shadow.alpha > 0;
}

void Node::setTouchable(bool touchable) {
  _touchable = touchable;
}

bool Node::lets(Point point) const {
  return _visible && _touchable && (!_clip || _clip->contains(point));
}

Node* Node::hitTest(Point point) {
  return lets(point) && ownBounds().contains(point) ? this : nullptr;
}

std::shared_ptr<Node> Node::removeFromParent(bool dispose) {
  Container* const from = _parent;
  if (!from) return nullptr;
  const std::shared_ptr<Node> self = shared_from_this();
  std::exception_ptr problem;
  const bool isTold = std::exchange(_isLeaving, true);  // a listener to the leaving may remove the node too
  try {
    if (!isTold) dispatchEventWith(NodeEvent::REMOVED);
    if (_stage && _parent == from) Stage::tellLeaving(*this);
  } catch (...) {
    problem = std::current_exception();
  }
  _isLeaving = isTold;
  if (_parent == from) from->detach(*this);
  if (problem) std::rethrow_exception(problem);
  if (dispose) this->dispose();
  return self;
}

void Node::dispose() {
  if (_disposed) return;
  const auto self = removeFromParent();
  _disposed = true;
  removeEventListeners();
  silence();
  clearFilter();
}

bool Node::isInside(const Node& ancestor) const {
  const Node* node = this;
  while (node && node != &ancestor)
    node = node->_parent;
  return node != nullptr;
}

const Matrix& Node::matrix() const {
  if (_matrixIsOld) {
    _matrix = matrixWith(_scaleX, _scaleY);
    _matrixIsOld = false;
  }
  return _matrix;
}

Matrix Node::matrixWith(double scaleX, double scaleY) const {
  Matrix matrix{scaleX, 0, 0, scaleY, 0, 0};
  if (_rotation != 0) {
    const double cosine = std::cos(_rotation);
    const double sine = std::sin(_rotation);
    matrix = {scaleX * cosine, scaleX * sine, -scaleY * sine, scaleY * cosine, 0, 0};
  }
  matrix.tx = _x - _pivotX * matrix.a - _pivotY * matrix.c;
  matrix.ty = _y - _pivotX * matrix.b - _pivotY * matrix.d;
  return matrix;
}

Matrix Node::matrixToStage() const {
  Matrix matrix;
  for (const Node* node = this; node->_parent; node = node->_parent)
    matrix = node->matrix() * matrix;
  return matrix;
}

// By way of the nearest common ancestor: what squeezes or moves both of them does not matter.
Matrix Node::matrixTo(const Node& other) const {
  Matrix up;
  const Node* common = this;
  for (; common->_parent && !other.isInside(*common); common = common->_parent)
    up = common->matrix() * up;
  Matrix down;
  for (const Node* node = &other; node->_parent && node != common; node = node->_parent)
    down = node->matrix() * down;
  return &other == common ? up : down.inverse() * up;
}

Rectangle Node::boundsUnder(const Matrix& matrix) const {
  const Rectangle own = ownBounds();
  return matrix.boundsOf(_clip ? own.intersection(*_clip) : own);
}

void Node::render(Renderer& renderer, const DrawState& parentState) {
  if (!_visible || _alpha <= 0 || _scaleX == 0 || _scaleY == 0) return;
  DrawState state = parentState;
  state.matrix = parentState.matrix * matrix();
  state.alpha *= _alpha;
  if (_clip) {
    state.clipTo(*_clip);
    if (state.clip.isEmpty()) return;
  }
  if (_filter.isSet) {
    if (_filter.shadow.alpha > 0) renderShadow(renderer, state, parentState.matrix);
    state.saturation = (1 + state.saturation) * (1 + _filter.saturation) * (1 + _filter.dyeSaturation) - 1;
    state.brightness += _filter.brightness;
    state.tint = tinted(state.tint, _filter.tint);
  }
  draw(renderer, state);
}

void Node::renderShadow(Renderer& renderer, DrawState state, const Matrix& parent) {
  const Shadow& shadow = _filter.shadow;
  state.matrix = movedIn(parent, state.matrix, shadow.x, shadow.y);
  state.isSilhouette = true;
  state.silhouette = shadow.color;
  if (shadow.blur > 1) return drawBlurred(renderer, state, parent, shadow.blur, shadow.alpha);
  state.alpha *= shadow.alpha;
  draw(renderer, state);
}

// Again and again, on two rings: together they look blurred.
void Node::drawBlurred(Renderer& renderer, const DrawState& silhouette, const Matrix& parent, float blur,
                       float opacity) {
  constexpr int COPIES = 8;
  DrawState state = silhouette;
  state.alpha *= 1 - std::pow(1 - std::min(opacity, 0.98f), 1.0f / COPIES);
  for (const double radius : {blur / 2.0, blur / 4.0}) {
    for (int copy = 0; copy < COPIES; ++copy) {
      const double angle = copy * 2 * std::numbers::pi / COPIES;
      state.matrix = movedIn(parent, silhouette.matrix, radius * std::cos(angle), radius * std::sin(angle));
      draw(renderer, state);
    }
  }
}

}  // namespace ravelo
