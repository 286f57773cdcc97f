#pragma once

#include <initializer_list>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"

namespace ravelo {

// What all buttons do besides their own work: whoever wants them to click gives defaultFunctionClick another
// listener. Buttons take those that stand here when they are made.
class MouseManager : public Lifetime {
 public:
  static MouseManager& getInstance();

  Listener defaultFunctionClick = nothing(), defaultFunctionRollOver = nothing(),
           defaultFunctionRollOut = nothing(), defaultFunctionMouseOver = nothing(),
           defaultFunctionMouseOut = nothing(), defaultFunctionMouseUp = nothing(),
           defaultFunctionMouseDown = nothing();
  Listener defaultStopFunction = listener([](const Event& event) { event.stopImmediatePropagation(); });

  // "click", "rollOver", "rollOut", "mouseOver", "mouseOut", "mouseUp", "mouseDown". Other events, and no
  // button at all, are left alone.
  using Events = std::initializer_list<std::string_view>;
  static void addDefaultMouseListenersForButton(EventDispatcher* button, Events events);
  static void removeDefaultMouseListenersForButton(EventDispatcher* button, Events events);
  // The same for the events of SimpleButtonStarling. Its drags begin and end like a mouse that rolls over it.
  static void addDefaultMouseListenersForButtonStarling(EventDispatcher* button, Events events);
  static void removeDefaultMouseListenersForButtonStarling(EventDispatcher* button, Events events);

 private:
  Listener nothing() {
    return listener([](const Event&) {});
  }
};

}  // namespace ravelo
