#pragma once

#include <string_view>

namespace ravelo {

// Reminders that the device shows while the game is closed. No platform has been given them yet: they are
// only written to the log.
class LocalNotification {
 public:
  static constexpr int NOTIFICATION_RETURN_LIVES_RECHARGED_ID = 1;
  static constexpr int NOTIFICATION_RETURN_DAILY_BONUS_ID = 2;
  static constexpr int NOTIFICATION_RETURN_SEVEN_DAYS_ID = 3;

  // The title is the game's name. The message has five wordings: the token and a number from 1 to 5.
  static void scheduleNotification(int id, double timeSeconds, std::string_view messageToken);
  static void cancelLocalNotification(int id);
  static void cancelAllNotifications() {}
};

}  // namespace ravelo
