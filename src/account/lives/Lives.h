#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"

namespace ravelo {

// The player's lives. Each level puts one at stake; lost ones grow back one after the other, and with a pass
// there is no end of them.
//
//   if (!Lives::instance().hasLives()) return askForLives();
class Lives : public Lifetime {
 public:
  static Lives& instance();
  Lives();

  int count() const;
  int most() const;
  bool isFull() const { return count() >= most(); }
  bool isUnlimited() const;  // a pass runs
  bool hasLives() const;     // the player may begin a level
  // Seconds until the next life is there, or until the pass ends; 0 with full lives.
  int timeLeft() const;
  int timeUntilFull() const;  // seconds; 0 with full lives

  // Raised when any of these changes: each second while a time runs down.
  Signal<Lives> changed{*this};

  void take();      // a level begins
  void giveBack();  // it is won

 private:
  // What panels show.
  struct State {
    int count, most, timeLeft;
    bool isUnlimited;
    bool operator==(const State&) const = default;
  };
  State state() const { return {count(), most(), timeLeft(), isUnlimited()}; }
  void grow();
  void update();
  void tell();

  State _told;
  bool _isAtStake = false;  // the level that was begun last has cost one
};

}  // namespace ravelo
