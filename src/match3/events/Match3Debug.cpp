#include "match3/events/Match3Debug.h"

#include "match3/events/Match3EventDispatcher.h"

namespace ravelo {

namespace {
void send(Match3EventDispatcher& bus, std::string_view type, std::string_view message) {
  bus.dispatchEventWith(Match3EventType::DEBUG_MESSAGE, DebugMessage{type, message});
}
}  // namespace

void Match3Debug::approve(Match3EventDispatcher& bus, bool value, std::string_view message) {
  if (!value) error(bus, message);
}
void Match3Debug::error(Match3EventDispatcher& bus, std::string_view message) {
  send(bus, ERROR_MESSAGE, message);
}
void Match3Debug::warning(Match3EventDispatcher& bus, std::string_view message) {
  send(bus, WARNING_MESSAGE, message);
}
void Match3Debug::log(Match3EventDispatcher& bus, std::string_view message) {
  send(bus, INFO_MESSAGE, message);
}

}  // namespace ravelo
