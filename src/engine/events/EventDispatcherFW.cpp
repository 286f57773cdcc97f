#include "engine/events/EventDispatcherFW.h"

#include "engine/core/Run.h"

namespace ravelo {

void EventDispatcherFW::addEventListener(std::string_view type, const Listener& listener) {
  Run::get<EventDispatcherFW>()._listeners.addEventListener(type, listener);
}

void EventDispatcherFW::removeEventListener(std::string_view type, const Listener& listener) {
  Run::get<EventDispatcherFW>()._listeners.removeEventListener(type, listener);
}

bool EventDispatcherFW::hasEventListener(std::string_view type) {
  return Run::get<EventDispatcherFW>()._listeners.hasEventListener(type);
}

void EventDispatcherFW::dispatchEventWith(std::string_view type, const Value& data) {
  Run::get<EventDispatcherFW>()._listeners.dispatchEventWith(type, data);
}

void EventDispatcherFW::dispatchEvent(const Event& event) {
  Run::get<EventDispatcherFW>()._listeners.dispatchEvent(event);
}

bool EventDispatcherFW::isEvent(const Value& value) {
  return value.native<Event>() != nullptr;
}

}  // namespace ravelo
