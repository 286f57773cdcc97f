#pragma once

#include <memory>
#include <vector>

#include "platform/display/Stage.h"
#include "platform/geometry/Matrix.h"
#include "platform/geometry/Rectangle.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

class Keyboard;

// One of the two display trees of the game, with its place in the window.
//
// The game layer holds the scene; the top layer, drawn above it, the preloader, message boxes and admin
// panels. A stopped layer keeps its last picture: no per-frame events, no clock, no touches.
class Layer {
 public:
  Layer();
  ~Layer();
  Layer(const Layer&) = delete;
  Layer& operator=(const Layer&) = delete;

  Stage& stage() const { return *_stage; }
  // Tweens, delayed calls, clips and particles of this layer. The main loop advances it after enterFrame().
  FrameClock& clock() { return _clock; }

  bool isRunning() const { return _running; }
  void start() { _running = true; }
  void stop() { _running = false; }

  // Shows a stage of this logical size in a part of the window, given in window pixels. Nothing of the layer
  // shows outside it.
  void fit(const Rectangle& viewport, double logicalWidth, double logicalHeight);
  Point toStage(Point windowPixel) const { return _toWindow.inverse() * windowPixel; }
  Point toWindow(Point stagePoint) const { return _toWindow * stagePoint; }

  // Stands between the layer and what its listeners throw, on its clock too.
  void setGuard(const Guard& guard);

  // For whoever writes on this layer; none where there is none.
  Keyboard* keyboard() const { return _keyboard; }
  void setKeyboard(Keyboard& keyboard) { _keyboard = &keyboard; }

  // The steps of a turn, in this order. The caller leaves out the first for a stopped layer.
  void enterFrame(double seconds);
  void freeRemoved();
  void draw(Renderer& renderer);

 private:
  FrameClock _clock;
  Guard _guard;
  std::vector<std::shared_ptr<Node>> _listeners;  // to the frame event; empty between frames
  std::shared_ptr<Stage> _stage;
  Rectangle _viewport;
  Matrix _toWindow;
  Keyboard* _keyboard = nullptr;
  bool _running = true;
};

}  // namespace ravelo
