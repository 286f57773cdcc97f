#pragma once

#include <string_view>

#include "base/EventDispatcher.h"

namespace ravelo {

// What classes raise on dispatchers of their own is the same record that travels on the bus.
using FwEvent = Event;

// The framework bus: the one channel over which the parts of the game tell each other that something
// happened. Framework and SocialNetwork offer its operations as their own; use those.
class EventDispatcherFW {
 public:
  static void addEventListener(std::string_view type, const Listener& listener);
  static void removeEventListener(std::string_view type, const Listener& listener);
  static bool hasEventListener(std::string_view type);
  static void dispatchEventWith(std::string_view type, const Value& data = nullptr);
  static void dispatchEvent(const Event& event);

  // Whether a callback that takes either was handed an event (as a native value) or a plain answer.
  static bool isEvent(const Value& value);
};

}  // namespace ravelo
