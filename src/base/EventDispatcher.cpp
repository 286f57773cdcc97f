#include "base/EventDispatcher.h"

#include <algorithm>
#include <functional>
#include <unordered_map>
#include <vector>

namespace ravelo {

namespace {

struct Registration {
  Listener listener;
  int priority;
};

// The listeners of one name. Dispatches under way share it; whoever changes it meanwhile changes a copy.
struct Channel {
  std::string type;
  std::vector<Registration> registrations;
};

struct NameHash {
  using is_transparent = void;
  std::size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
};

void forgetDead(Channel& channel) {
  std::erase_if(channel.registrations,
                [](const Registration& registration) { return !registration.listener.isAlive(); });
}

void call(const Channel& channel, const Event& event) {
  for (const Registration& registration : channel.registrations) {
    if (event.isStopped()) return;
    if (registration.listener.isAlive()) registration.listener(event);
  }
}

}  // namespace

struct EventDispatcher::Registry {
  std::unordered_map<std::string, std::shared_ptr<Channel>, NameHash, std::equal_to<>> channels;

  const std::shared_ptr<Channel>* find(std::string_view type) const {
    const auto found = channels.find(type);
    return found == channels.end() ? nullptr : &found->second;
  }
};

EventDispatcher::EventDispatcher() = default;
EventDispatcher::~EventDispatcher() = default;

void EventDispatcher::addEventListener(std::string_view type, Listener listener, int priority) {
  if (!listener || !listener.isAlive()) return;
  if (!_registry) _registry = std::make_unique<Registry>();
  auto found = _registry->channels.find(type);
  if (found == _registry->channels.end())
    found =
        _registry->channels.emplace(type, std::make_shared<Channel>(Channel{std::string(type), {}})).first;
  std::shared_ptr<Channel>& channel = found->second;
  const auto isSame = [&](const Registration& other) { return other.listener == listener; };
  if (std::any_of(channel->registrations.begin(), channel->registrations.end(), isSame)) return;

  if (channel.use_count() > 1) channel = std::make_shared<Channel>(*channel);
  std::vector<Registration>& registrations = channel->registrations;
  // Owners that left without a word would pile up otherwise.
  if (registrations.size() == registrations.capacity()) forgetDead(*channel);
  const auto place =
      std::upper_bound(registrations.begin(), registrations.end(), priority,
                       [](int added, const Registration& other) { return added > other.priority; });
  registrations.insert(place, {std::move(listener), priority});
}

void EventDispatcher::removeEventListener(std::string_view type, const Listener& listener) {
  if (!_registry) return;
  const auto found = _registry->channels.find(type);
  if (found == _registry->channels.end()) return;
  std::shared_ptr<Channel>& channel = found->second;
  const auto find = [&] {
    return std::find_if(channel->registrations.begin(), channel->registrations.end(),
                        [&](const Registration& other) { return other.listener == listener; });
  };
  if (find() == channel->registrations.end()) return;
  if (channel.use_count() > 1) channel = std::make_shared<Channel>(*channel);
  channel->registrations.erase(find());
  if (channel->registrations.empty()) _registry->channels.erase(found);
}

void EventDispatcher::removeEventListeners(std::string_view type) {
  if (!_registry) return;
  const auto found = _registry->channels.find(type);
  if (found != _registry->channels.end()) _registry->channels.erase(found);
}

void EventDispatcher::removeEventListeners() {
  _registry.reset();
}

bool EventDispatcher::hasEventListener(std::string_view type) const {
  const std::shared_ptr<Channel>* channel = _registry ? _registry->find(type) : nullptr;
  return channel && std::any_of((*channel)->registrations.begin(), (*channel)->registrations.end(),
                                [](const Registration& other) { return other.listener.isAlive(); });
}

void EventDispatcher::dispatchEventWith(std::string_view type, const Value& data) {
  const std::shared_ptr<Channel>* found = _registry ? _registry->find(type) : nullptr;
  if (!found) return;
  // From here on this dispatcher itself may go, together with its lists.
  const std::shared_ptr<Channel> channel = *found;
  call(*channel, Event(Event::Borrowed(), channel->type, data.isMissing() ? Value(nullptr) : data));
}

void EventDispatcher::dispatchEvent(const Event& event) {
  const std::shared_ptr<Channel>* found = _registry ? _registry->find(event.type) : nullptr;
  if (!found) return;
  const std::shared_ptr<Channel> channel = *found;
  call(*channel, event);
}

}  // namespace ravelo
