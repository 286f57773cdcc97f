#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// What reaches a listener: the event's name and the raiser's payload, shared and never copied.
class Event {
 public:
  Event(std::string_view eventType, Value payload = {}) : type(eventType), data(std::move(payload)) {}

  // Listeners after this one hear nothing of the running dispatch.
  void stopImmediatePropagation() const { _stopped = true; }
  bool isStopped() const { return _stopped; }

  const std::string type;
  const Value data;

 private:
  mutable bool _stopped = false;
};

// Lets objects tell others by name that something happened.
//
// Listeners are called inside dispatch: the highest priority first, then in order of registration. A
// dispatch works on the list as it was when it began: one added meanwhile waits for the next dispatch,
// one removed meanwhile is still called, unless its owner is gone.
class EventDispatcher {
 public:
  EventDispatcher();
  ~EventDispatcher();
  EventDispatcher(const EventDispatcher&) = delete;
  EventDispatcher& operator=(const EventDispatcher&) = delete;

  // The same listener twice for one name counts once and keeps its first place.
  void addEventListener(std::string_view type, Listener listener, int priority = 0);
  void removeEventListener(std::string_view type, const Listener& listener);
  void removeEventListeners(std::string_view type);
  void removeEventListeners();
  bool hasEventListener(std::string_view type) const;

  // Costs nothing without a listener, and nothing of it is remembered.
  void dispatchEventWith(std::string_view type, const Value& data = {});
  void dispatchEvent(const Event& event);

 private:
  struct Registry;
  std::unique_ptr<Registry> _registry;  // made with the first listener: most dispatchers never have one
};

}  // namespace ravelo
