#pragma once

#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "account/wheel/WheelRules.h"
#include "base/Lifetime.h"
#include "base/Signal.h"
#include "base/Value.h"
#include "platform/time/Timers.h"

namespace ravelo {

// What the wheel of fortune brings.
struct WheelReward {
  std::string type;  // "booster", "unlimited_lives" or "jackpot"
  std::string
      name;  // the booster's code, "unlimited_lives" or "coins"; "" for a kind that the game doesn't know
  int count = 0;  // boosters, hours or coins

  static WheelReward read(const Value& record);
  std::string text() const;  // "2x Fireflies", in the player's language
};

// The wheel of fortune: eight sectors, one prize a turn, and a free turn now and then. The game server
// decides everything; its latest word is kept here.
class WheelController : public Lifetime, public WheelRules {
 public:
  static WheelController& instance();
  WheelController();

  bool isActive() const;       // for this player
  bool hasFreeSpin() const;    // now
  int getPriceStop() const;    // coins for the next turn
  int timeToFreeSpin() const;  // seconds; 0 while there is one, and while nobody knows
  const std::vector<WheelReward>& getRewardsList() const;  // of the next turn, sector by sector

  // Asks the server for a prize. A signal tells how that has ended; until then nothing more is asked.
  void stop();
  void askForInfo();  // how the wheel stands
  bool isStopping() const { return _isStopping; }

  // The latest turn.
  int lastWinSlotId() const { return _winSlotId; }  // its sector, from 0; -1 for none
  const WheelReward& getReward() const { return _reward; }
  // The prize reaches the player's record only now, when the wheel has shown it. If nobody waits for the
  // sector, there is nothing to show, and it comes at once.
  void updateUserForReward();

  // Once a day in each run the wheel opens by itself. Whoever gets "true" opens it; the day is then used up.
  bool canShowPopup() const;
  bool tryShowPopup();

  // Takes the part "wheel" of an answer. The callback brings the prize; it waits for updateUserForReward().
  void setWheelInfo(const Value& dataInfo, std::function<void()> updateUserCallback = {});

  Signal<WheelController> errorSetSlotWinSignal{*this};     // an answer without a sector
  Signal<WheelController> completeSetSlotWinSignal{*this};  // an answer with one
  Signal<WheelController> completeSetDataSigal{*this};      // after either
  Signal<WheelController> updateSignal{*this};              // a free turn has become due

 private:
  void onAccount();
  void parse(const Value& wheel);
  void waitForFreeSpin();

  bool _active = false, _nextStopIsFree = false, _isStopping = false;
  int _priceStop = 0, _winSlotId = -1;
  double _nextFreeSpinTime =
      std::numeric_limits<double>::quiet_NaN();  // Unix seconds; not a number until the server has told
  std::vector<WheelReward> _free, _buy;
  WheelReward _reward;
  std::function<void()> _updateUser;
  int _shownOn = 0;  // the day on which it has opened by itself, counted from 1970
  Timers::Id _timer = 0;
};

}  // namespace ravelo
