#include "platform/display/Touch.h"

#include <algorithm>

namespace ravelo {

const TouchEvent& TouchEvent::of(const Event& event) {
  static const TouchEvent NOTHING({}, {});
  const auto carried = event.data.native<TouchEvent>();  // the event keeps it alive
  return carried ? *carried : NOTHING;
}

const Touch* TouchEvent::touchOn(const Node& node) const {
  const bool isOnPath =
      std::any_of(_path.begin(), _path.end(), [&](const auto& part) { return part.lock().get() == &node; });
  return isOnPath ? &_touch : nullptr;
}

const Touch* TouchEvent::touchOn(const Node& node, TouchPhase phase) const {
  return _touch.phase == phase ? touchOn(node) : nullptr;
}

}  // namespace ravelo
