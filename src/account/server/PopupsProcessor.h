#pragma once

#include "base/Value.h"

namespace ravelo {

// What greets the player after the start: news from the server, and what a coupon has won.
class PopupsProcessor {
 public:
  // {userNotifications: list of {code, ids, message}, BonusPost: {bonus}}: filled by every account.
  static Value& dataForPopups();
  static void startPopups();
  static bool popupsStarted();

 private:
  Value _dataForPopups = Value::map();
  bool _popupsStarted = false;
};

}  // namespace ravelo
