#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// What reaches a listener: the event's name and the raiser's payload, shared and never copied.
class Event {
 public:
  Event(std::string_view eventType, Value payload = {})
      : data(std::move(payload)), _ownType(eventType), type(_ownType) {}
  Event(const Event& other) : Event(other.type, other.data) {}
  Event& operator=(const Event&) = delete;

  // Listeners after this one hear nothing of the running dispatch.
  void stopImmediatePropagation() const { _stopped = true; }
  bool isStopped() const { return _stopped; }

  const Value data;

 private:
  friend class EventDispatcher;
  struct Borrowed {};
  // Dispatchers know the name for as long as the dispatch runs; a copy of the event takes its own.
  Event(Borrowed, std::string_view eventType, const Value& payload) : data(payload), type(eventType) {}

  const std::string _ownType;
  mutable bool _stopped = false;

 public:
  const std::string_view type;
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

  // Costs nothing without a listener, and nothing of it is remembered. What a listener throws ends the
  // dispatch and reaches the caller.
  void dispatchEventWith(std::string_view type, const Value& data = {});
  void dispatchEvent(const Event& event);

 private:
  struct Registry;
  std::unique_ptr<Registry> _registry;  // made with the first listener: most dispatchers never have one
};

}  // namespace ravelo
