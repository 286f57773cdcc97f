#include "engine/device/LocalNotification.h"

#include <string>

#include "engine/log/Debug.h"

namespace ravelo {

void LocalNotification::scheduleNotification(int, double, std::string_view) {
  Debug::log("Scheduling new notification.");
}

void LocalNotification::cancelLocalNotification(int id) {
  Debug::log("Canceling notification with id " + std::to_string(id));
}

}  // namespace ravelo
