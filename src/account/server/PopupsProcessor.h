#pragma once

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// What greets the player after the start: news from the server, and what a coupon has won.
class PopupsProcessor {
 public:
  // {userNotifications: list of {code, ids, message}, BonusPost: {bonus}}: filled by every account.
  static Value& dataForPopups();
  static void startPopups();
  static bool popupsStarted();

  // One listener for several events, the keys of a map.
  static void initPopupListeners(const Value& listenersObject, const Listener& listenerFunction);
  static void removePopupListeners(const Value& listenersObject, const Listener& listenerFunction);

 private:
  Value _dataForPopups = Value::map();
  bool _popupsStarted = false;
};

}  // namespace ravelo
