#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "match3/events/Match3Event.h"

namespace ravelo {

// The level's bus. The run has one for the levels on the screen; a bot's level gets its own.
//
// Listeners are called inside dispatch, the highest priority first, then in order of registration, and an
// event without listeners costs one comparison. A dispatch works on the list as it was when it began, but
// never calls an owner that is gone. Game modes listen with MODE_PRIORITY, so that the panels read counts
// that are up to date.
//
//   bus.addEventListener<&ScorePanel::onScore>(Match3EventType::UPDATE_SCORE, *this);
class Match3EventDispatcher {
 public:
  static constexpr int MODE_PRIORITY = 1000;

  // Method is void (Owner::*)(const Match3Event&); the owner derives from Lifetime. The same method of the
  // same owner counts once for an event and keeps its first place.
  template <auto Method, class Owner>
  void addEventListener(Match3EventType type, Owner& owner, int priority = 0) {
    add(type, {&owner, &call<Method, Owner>, owner.life(), priority});
  }
  template <auto Method, class Owner>
  void removeEventListener(Match3EventType type, Owner& owner) {
    remove(type, &owner, &call<Method, Owner>);
  }
  bool hasEventListener(Match3EventType type) const { return _lists[index(type)] != nullptr; }

  void dispatchEventWith(Match3EventType type) {
    if (hasEventListener(type)) deliver({type, {}});
  }
  template <class Payload>
  void dispatchEventWith(Match3EventType type, Payload&& data) {
    if (hasEventListener(type)) deliver({type, std::forward<Payload>(data)});
  }

 private:
  using Call = void (*)(void* owner, const Match3Event& event);
  struct Listener {
    void* owner;
    Call call;
    std::weak_ptr<const void> life;
    int priority;
  };
  using List = std::vector<Listener>;

  template <auto Method, class Owner>
  static void call(void* owner, const Match3Event& event) {
    (static_cast<Owner*>(owner)->*Method)(event);
  }
  static std::size_t index(Match3EventType type) { return static_cast<std::size_t>(type); }
  void add(Match3EventType type, Listener listener);
  void remove(Match3EventType type, const void* owner, Call call);
  void replace(Match3EventType type, List list);
  void deliver(const Match3Event& event);

  // A list never changes once made: whoever is being called goes on with the old one.
  std::array<std::shared_ptr<const List>, static_cast<std::size_t>(Match3EventType::COUNT)> _lists;
};

}  // namespace ravelo
