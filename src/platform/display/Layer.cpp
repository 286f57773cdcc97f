#include "platform/display/Layer.h"

#include "platform/graphics/Renderer.h"

namespace ravelo {

Layer::Layer() : _stage(std::make_shared<Stage>(*this)) {}

// The run is over: nobody is told any more.
Layer::~Layer() {
  _clock.clear();
  Stage::forget(*_stage);
  freeRemoved();
}

void Layer::fit(const Rectangle& viewport, double logicalWidth, double logicalHeight) {
  _viewport = viewport;
  _stage->_width = logicalWidth;
  _stage->_height = logicalHeight;
  _toWindow = Matrix::translation(viewport.x, viewport.y);
  if (logicalWidth > 0 && logicalHeight > 0)
    _toWindow = _toWindow * Matrix::scaling(viewport.width / logicalWidth, viewport.height / logicalHeight);
}

void Layer::setGuard(const Guard& guard) {
  _guard = guard;
  _clock.setGuard(guard);
}

void Layer::enterFrame(double seconds) {
  std::vector<std::shared_ptr<Node>> listeners = std::move(_listeners);
  Stage::collect(*_stage, NodeEvent::ENTER_FRAME, listeners);
  const Value data(seconds);
  for (const auto& listener : listeners)
    if (listener->stage() == _stage.get())  // an earlier listener may have taken it off
      _guard.run([&] { listener->dispatchEventWith(NodeEvent::ENTER_FRAME, data); });
  listeners.clear();
  _listeners = std::move(listeners);
}

// What goes may take others with it.
void Layer::freeRemoved() {
  auto& nodes = _stage->_nodesToFree->nodes;
  while (!nodes.empty()) {
    const auto going = std::move(nodes);
    nodes.clear();
  }
}

void Layer::draw(Renderer& renderer) {
  DrawState state = renderer.frameState();
  state.clipTo(_viewport);
  state.matrix = _toWindow;
  if (!state.clip.isEmpty()) _stage->render(renderer, state);
}

}  // namespace ravelo
