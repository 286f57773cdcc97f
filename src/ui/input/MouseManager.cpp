/*
 * Adds and removes the shared listeners that buttons get for their usual mouse events. The four
 * public calls differ only in what they hand to change(): the column of event names, one for plain
 * buttons and one for SimpleButtonStarling, and whether to add or remove. The listeners are fields
 * of the MouseManager that Run returns and are read at each call, so a field that is replaced
 * counts for the calls that follow.
 */
#include "ui/input/MouseManager.h"

#include <algorithm>

#include "engine/core/Run.h"
#include "ui/layout/SBButton.h"
#include "ui/layout/SimpleButtonStarling.h"

namespace ravelo {

namespace {

struct Default {
  std::string_view event, ofStarling;
  Listener MouseManager::*function;
};
constexpr Default DEFAULTS[] = {
    {SBButton::CLICK, SimpleButtonStarling::CLICK, &MouseManager::defaultFunctionClick},
    {"rollOver", SimpleButtonStarling::DRAG_STARTED, &MouseManager::defaultFunctionRollOver},
    {"rollOut", SimpleButtonStarling::DRAG_FINISHED, &MouseManager::defaultFunctionRollOut},
    {"mouseOver", SimpleButtonStarling::MOUSE_OVER, &MouseManager::defaultFunctionMouseOver},
    {"mouseOut", SimpleButtonStarling::MOUSE_OUT, &MouseManager::defaultFunctionMouseOut},
    {"mouseUp", SimpleButtonStarling::MOUSE_UP, &MouseManager::defaultFunctionMouseUp},
    {SBButton::MOUSE_DOWN, SimpleButtonStarling::MOUSE_DOWN, &MouseManager::defaultFunctionMouseDown},
};

// Walks the table, not the caller's list: a name given twice still adds one listener, and
// SBButton's {CLICK} matches the first row alone. The member pointer picks the column of names.
void change(EventDispatcher* button, MouseManager::Events events, std::string_view Default::*name,
            bool isAdded) {
  if (!button) return;
  for (const auto& each : DEFAULTS) {
    if (std::ranges::find(events, each.*name) == events.end()) continue;
    const Listener& function = MouseManager::getInstance().*each.function;
    isAdded ? button->addEventListener(each.*name, function)
            : button->removeEventListener(each.*name, function);
  }
}

}  // namespace

MouseManager& MouseManager::getInstance() {
  return Run::get<MouseManager>();
}

void MouseManager::addDefaultMouseListenersForButton(EventDispatcher* button, Events events) {
  change(button, events, &Default::event, true);
}

void MouseManager::removeDefaultMouseListenersForButton(EventDispatcher* button, Events events) {
  change(button, events, &Default::event, false);
}

void MouseManager::addDefaultMouseListenersForButtonStarling(EventDispatcher* button, Events events) {
  change(button, events, &Default::ofStarling, true);
}

void MouseManager::removeDefaultMouseListenersForButtonStarling(EventDispatcher* button, Events events) {
  change(button, events, &Default::ofStarling, false);
}

}  // namespace ravelo
