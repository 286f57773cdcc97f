#include "platform/time/FrameClock.h"

#include <utility>

namespace ravelo {

void Animatable::removeFromClock() {
  if (_clock) _clock->remove(this);
}

FrameClock::~FrameClock() {
  clear();
}

void FrameClock::add(std::shared_ptr<Animatable> object) {
  if (!object || object->_clock == this) return;
  object->removeFromClock();
  object->_clock = this;
  object->_place = _entries.size();
  const auto* tween = dynamic_cast<const Tween*>(object.get());
  _entries.push_back({std::move(object), tween ? &tween->_target : nullptr});
}

void FrameClock::remove(const Animatable* object) {
  if (!contains(object)) return;
  Entry& entry = _entries[object->_place];
  entry.object->_clock = nullptr;
  entry.tweenTarget = nullptr;
  ++_gaps;
  // Its own callback may be running.
  const std::shared_ptr<Animatable> removed = std::move(entry.object);
  if (_isAdvancing) _removed.push_back(removed);
}

bool FrameClock::contains(const Animatable* object) const {
  return object && object->_clock == this;
}

void FrameClock::clear() {
  for (std::size_t place = 0; place < _entries.size(); ++place)
    remove(_entries[place].object.get());
}

std::shared_ptr<DelayedCall> FrameClock::delayCall(double seconds, Callback callback) {
  auto call = std::make_shared<DelayedCall>(seconds, std::move(callback));
  add(call);
  return call;
}

void FrameClock::removeTweens(const Lifetime& target) {
  for (std::size_t place = 0; place < _entries.size(); ++place) {
    const Entry& entry = _entries[place];
    // Where a dead target stood there may be a new one by now.
    if (entry.tweenTarget == &target && !static_cast<const Tween&>(*entry.object).isTargetGone())
      remove(entry.object.get());
  }
}

bool FrameClock::hasTweens(const Lifetime& target) const {
  for (const Entry& entry : _entries)
    if (entry.tweenTarget == &target && !static_cast<const Tween&>(*entry.object).isTargetGone()) return true;
  return false;
}

void FrameClock::advanceTime(double seconds) {
  if (_isAdvancing) return;
  closeGaps();

  struct Advance {
    explicit Advance(FrameClock& owner) : clock(owner) { clock._isAdvancing = true; }
    ~Advance() {
      clock._isAdvancing = false;
      const auto removed = std::exchange(clock._removed, {});  // their ends may reach for the clock
    }
    FrameClock& clock;
  } advance(*this);

  const std::size_t count = _entries.size();
  for (std::size_t place = 0; place < count; ++place)
    if (Animatable* object = _entries[place].object.get())
      _guard.run([object, seconds] { object->advanceTime(seconds); });
}

void FrameClock::closeGaps() {
  if (_gaps == 0) return;
  std::size_t place = 0;
  for (Entry& entry : _entries) {
    if (!entry.object) continue;
    entry.object->_place = place;
    if (&_entries[place] != &entry) _entries[place] = std::move(entry);
    ++place;
  }
  _entries.resize(place);
  _gaps = 0;
}

}  // namespace ravelo
