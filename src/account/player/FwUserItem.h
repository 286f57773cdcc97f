#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Something that a player owns besides coins and lives: boosters of one kind, or a pass that runs out.
//
// A pass counts down by the server's time of the last answer that brought it.
class FwUserItem : public EventDispatcher, public Lifetime {
 public:
  static constexpr std::string_view TIME_UPDATED = "FwUserItem::TIME_UPDATED";  // each second
  static constexpr std::string_view TIME_ENDED = "FwUserItem::TIME_ENDED";
  static constexpr double UNKNOWN = std::numeric_limits<double>::quiet_NaN();

  // As the server sends them.
  int id = 0;
  std::string code;     // "powerup" for boosters
  std::string subcode;  // the booster's name, or "unlimited_lives"
  bool enabled = false;
  double amount = UNKNOWN;  // how many the player owns
  Value settings;
  double dateBuy = UNKNOWN;
  double dateExpired = UNKNOWN;  // in Unix seconds; an item without it never runs out
  double use_count = UNKNOWN, free = UNKNOWN;
  std::string type;  // "in_game" or "start" for boosters
  int allowed_from_level = 0;

  // The pass has run out since the last answer that brought it.
  bool expired = false;
  int timeLeft() const;               // seconds; 0 without an expiry date
  std::string timerTimeLeft() const;  // 01:02:03; "" once it has run out

  // Writes what the object carries and leaves the rest as it is.
  void setItemProperties(const Value& itemObject);
  void startCountdown(double serverTime);
  void destroy();  // its countdown ends, and nobody hears of it any more
  Value toValue() const;

 private:
  bool isTimed() const { return dateExpired == dateExpired && _serverTime == _serverTime; }
  void tick();

  double _serverTime = UNKNOWN;  // Unix seconds when it was last merged
  std::int64_t _start = 0;       // the same moment on the device's clock, in milliseconds
};

}  // namespace ravelo
