#include "engine/events/EventDispatcherFW.h"

#include "engine/core/Run.h"

namespace ravelo {

namespace {

struct Bus : EventDispatcher {};

}  // namespace

void EventDispatcherFW::addEventListener(std::string_view type, const Listener& listener) {
  Run::get<Bus>().addEventListener(type, listener);
}

void EventDispatcherFW::removeEventListener(std::string_view type, const Listener& listener) {
  Run::get<Bus>().removeEventListener(type, listener);
}

bool EventDispatcherFW::hasEventListener(std::string_view type) {
  return Run::get<Bus>().hasEventListener(type);
}

void EventDispatcherFW::dispatchEventWith(std::string_view type, const Value& data) {
  Run::get<Bus>().dispatchEventWith(type, data);
}

void EventDispatcherFW::dispatchEvent(const Event& event) {
  Run::get<Bus>().dispatchEvent(event);
}

bool EventDispatcherFW::isEvent(const Value& value) {
  return value.native<Event>() != nullptr;
}

}  // namespace ravelo
