#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/Lifetime.h"
#include "platform/time/Animatable.h"
#include "platform/time/Ease.h"

namespace ravelo {

class Node;

// Numbers of a display node that a tween can move. SCALE is both scales at once.
enum class Property : std::uint8_t {
  X,
  Y,
  SCALE_X,
  SCALE_Y,
  SCALE,
  ROTATION,
  ALPHA,
  WIDTH,
  HEIGHT,
  BRIGHTNESS,
};

// Moves numbers of an object over time. FrameClock makes and keeps tweens:
//
//   clock.tween(*drop, 0.3, Ease::OUT)
//       ->to(Property::X, 128)
//       .to(Property::ALPHA, 0)
//       .onComplete(alive([this] { dropIsGone(); }));
//
// Each number starts from what it is when the tween begins to run, after its delay, and ends exactly where
// it was sent. Several tweens on one object run side by side.
//
// A tween whose target is gone writes nothing more but still completes, because a whole level may wait for
// it. It ends without a word when it is taken off the clock (by itself or with its target's other tweens),
// when the owner given by `ownedBy` is gone, and, if it has no end, when its target is.
class Tween : public Animatable {
 public:
  using Callback = std::function<void()>;

  // The target may be any owner; its own numbers are then moved by the other forms of `to`.
  Tween(Node& target, double seconds, Ease curve);
  Tween(Lifetime& target, double seconds, Ease curve);

  // Where to go. A field of the target itself; whole numbers lose their fraction on the way.
  Tween& to(Property property, double end);
  Tween& to(double& field, double end);
  Tween& to(int& field, int end);
  // Any other number of the target, through its own reader and writer.
  Tween& to(std::function<double()> read, std::function<void(double)> write, double end);
  // Written at once and again when the tween begins to run, so that nothing flashes up before.
  Tween& from(Property property, double start, double end);

  Tween& delay(double seconds);
  // A number of runs, 0 without end. With `reverse` every second run goes back, the curve played backwards:
  // two runs are there and back.
  Tween& repeat(int runs, bool reverse = false);
  Tween& ownedBy(const Lifetime& owner);

  Tween& onStart(Callback callback);
  // After every step; gets the way that is done, from 0 to 1, by the curve.
  Tween& onUpdate(std::function<void(double progress)> callback);
  // Once, after the last run. The tween has left the clock by then.
  Tween& onComplete(Callback callback);

  bool isTargetGone() const { return _life.expired(); }
  void advanceTime(double seconds) override;

 private:
  friend class FrameClock;

  struct Track {
    Property property{};
    int custom = -1;  // index of another number's reader and writer
    bool hasStart = false;
    double start = 0, end = 0;
  };
  struct Custom {
    std::function<double()> read;
    std::function<void(double)> write;
  };

  double read(const Track& track) const;
  void write(const Track& track, double value);
  void start();
  void writeAll();

  const Lifetime& _target;
  Node* _node = nullptr;  // the same, if it is one
  std::weak_ptr<const void> _life, _owner;
  bool _isOwned = false, _isStarted = false, _reverse = false;
  Ease _curve;
  int _runs = 1;
  double _duration;
  double _elapsed = 0;  // below 0 while it is delayed
  double _progress = 0;
  std::vector<Track> _tracks;
  std::vector<Custom> _customs;
  Callback _onStart, _onComplete;
  std::function<void(double)> _onUpdate;
};

}  // namespace ravelo
