#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/time/Animatable.h"
#include "platform/time/DelayedCall.h"
#include "platform/time/Guard.h"
#include "platform/time/Tween.h"

namespace ravelo {

// The clock of one layer of the picture. It moves in frames and stands still while its layer does.
//
// Everything on it advances in order of addition, so of two calls due in one frame the one added first
// comes first. What is added while it advances starts with the next frame; what is removed is not advanced
// again. A callback never runs inside the call that ordered it.
//
//   clock.delayCall(1.0, alive([this] { showPrize(); }));
class FrameClock {
 public:
  using Callback = std::function<void()>;

  FrameClock() = default;
  ~FrameClock();
  FrameClock(const FrameClock&) = delete;
  FrameClock& operator=(const FrameClock&) = delete;

  // Adding twice counts once. The clock keeps the object alive while it is on it.
  void add(std::shared_ptr<Animatable> object);
  // Nothing and what is not on this clock are fine.
  void remove(const Animatable* object);
  void remove(const std::shared_ptr<Animatable>& object) { remove(object.get()); }
  bool contains(const Animatable* object) const;
  void clear();

  // Keep what it returns only to end it early.
  std::shared_ptr<DelayedCall> delayCall(double seconds, Callback callback);

  // The target is a Node, or any other owner of callbacks.
  template <class Target>
  std::shared_ptr<Tween> tween(Target& target, double seconds, Ease curve = Ease::LINEAR) {
    auto made = std::make_shared<Tween>(target, seconds, curve);
    add(made);
    return made;
  }
  // Ends all tweens of an object without a word. Comes before the object's dispose() or silence(): what is
  // gone has none.
  void removeTweens(const Lifetime& target);
  bool hasTweens(const Lifetime& target) const;

  // One frame. Callbacks cannot advance their own clock.
  void advanceTime(double seconds);
  void setGuard(Guard guard) { _guard = std::move(guard); }
  const Guard& guard() const { return _guard; }

 private:
  struct Entry {
    std::shared_ptr<Animatable> object;  // none: removed, and the gap not yet closed
    const Lifetime* tweenTarget;         // none for all but tweens
  };

  void closeGaps();

  std::vector<Entry> _entries;
  std::vector<std::shared_ptr<Animatable>> _removed;  // kept until the frame's last callback has returned
  std::size_t _gaps = 0;
  bool _isAdvancing = false;
  Guard _guard;
};

}  // namespace ravelo
