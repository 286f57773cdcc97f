#pragma once

#include <cstdint>
#include <memory>

#include "base/Lifetime.h"

namespace ravelo {

class Container;
class Event;

// The lamps round the wheel of fortune. Lights run along them, faster while the player waits for a prize; for
// a prize all of them flash.
class WheelLamps : public Lifetime {
 public:
  enum class Mood : std::uint8_t { CALM, EAGER, FESTIVE };

  explicit WheelLamps(const std::shared_ptr<Container>& lamps);

  void setMood(Mood mood) { _mood = mood; }

 private:
  void onFrame(const Event& event);
  double lightOf(int lamp) const;

  const std::shared_ptr<Container> _lamps;
  Mood _mood = Mood::CALM;
  double _way = 0, _flash = 0;  // how far the lights are, in lamps; and how many flashes there were
};

}  // namespace ravelo
