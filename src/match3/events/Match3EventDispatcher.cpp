#include "match3/events/Match3EventDispatcher.h"

#include <algorithm>

namespace ravelo {

void Match3EventDispatcher::add(Match3EventType type, Listener listener) {
  List list = hasEventListener(type) ? *_lists[index(type)] : List();
  std::erase_if(list, [](const Listener& other) { return other.life.expired(); });
  for (const Listener& other : list)
    if (other.owner == listener.owner && other.call == listener.call) return;
  const auto place = std::find_if(list.begin(), list.end(),
                                  [&](const Listener& other) { return other.priority < listener.priority; });
  list.insert(place, std::move(listener));
  replace(type, std::move(list));
}

void Match3EventDispatcher::remove(Match3EventType type, const void* owner, Call method) {
  if (!hasEventListener(type)) return;
  List list = *_lists[index(type)];
  std::erase_if(list, [&](const Listener& other) {
    return other.life.expired() || (other.owner == owner && other.call == method);
  });
  replace(type, std::move(list));
}

void Match3EventDispatcher::replace(Match3EventType type, List list) {
  _lists[index(type)] = list.empty() ? nullptr : std::make_shared<const List>(std::move(list));
}

void Match3EventDispatcher::deliver(const Match3Event& event) {
  const std::shared_ptr<const List> list = _lists[index(event.type)];
  for (const Listener& listener : *list)
    if (!listener.life.expired()) listener.call(listener.owner, event);
}

}  // namespace ravelo
