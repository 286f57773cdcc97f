#pragma once

#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Reminders that the device shows while the game is closed: all lives are back, the wheel turns free, a week
// has passed. On a device without them they only stand in the log.
class LocalNotification : public Lifetime {
 public:
  static constexpr int NOTIFICATION_RETURN_LIVES_RECHARGED_ID = 1;
  static constexpr int NOTIFICATION_RETURN_DAILY_BONUS_ID = 2;
  static constexpr int NOTIFICATION_RETURN_SEVEN_DAYS_ID = 3;

  // Once a run. From then on FwEventType::LOCAL_NOTIFICATION_RECEIVED tells which one the player has opened.
  static void init();
  static bool isInited();

  // One of the five wordings that a message has: "NOTIFICATION_RETURN_SEVEN_DAYS_" and a number.
  static void remind(int id, double timeSeconds, std::string_view messageToken);
  static void scheduleNotification(int id, double timeSeconds, std::string_view title,
                                   std::string_view message);
  static void cancelLocalNotification(int id);
  static void cancelAllNotifications();

 private:
  void onNotifiInvoked(const Value& report);

  bool _inited = false;
};

}  // namespace ravelo
