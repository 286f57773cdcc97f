#include "engine/device/LocalNotification.h"

#include <string>

#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "platform/loop/Device.h"
#include "platform/native/SystemReminders.h"

namespace ravelo {

namespace {

constexpr int WORDINGS = 5;

// What each system's kit wants to know. Missing for one that has no such kit.
Value recordFor(std::string_view system, int id, double time, std::string_view title,
                std::string_view message) {
  Value record = Value::map({{"notificationId", id}, {"title", title}, {"message", message}, {"time", time}});
  if (system == "ios") {
    record.set("sound", "iosSound.caf");
  } else if (system == "android") {
    record.set("sound", "sample");
    record.set("vibrate", false);
    record.set("channelId", "RaveloChannel1");
  } else {
    return {};
  }
  return record;
}

}  // namespace

void LocalNotification::init() {
  auto& self = Run::get<LocalNotification>();
  auto* reminders = Run::device().reminders();
  if (!reminders || self._inited) return;
  self._inited = true;
  reminders->onOpened = self.alive([&self](const Value& report) { self.onNotifiInvoked(report); });
}
bool LocalNotification::isInited() {
  return Run::get<LocalNotification>()._inited;
}

void LocalNotification::remind(int id, double timeSeconds, std::string_view messageToken) {
  const auto wording = std::to_string(static_cast<int>(MathUtils::rand(1, WORDINGS)));
  scheduleNotification(id, timeSeconds, Locale::T("NAME_OF_GAME"),
                       Locale::T(std::string(messageToken) + wording));
}

void LocalNotification::scheduleNotification(int id, double timeSeconds, std::string_view title,
                                             std::string_view message) {
  Debug::log("Scheduling new notification.");
  if (!isInited()) return;
  auto& reminders = *Run::device().reminders();
  const double time = static_cast<double>(Run::device().clock().unixMilliseconds()) + timeSeconds * 1000;
  const auto record = recordFor(reminders.system(), id, time, title, message);
  if (record.isMissing()) return;
  if (const int alarm = reminders.plan(record); alarm > 0)
    Debug::log("Scheduling new notification with id: " + std::to_string(id) +
               " and alarmId:" + std::to_string(alarm));
}

void LocalNotification::cancelLocalNotification(int id) {
  Debug::log("Canceling notification with id " + std::to_string(id));
  if (!isInited()) return;
  Run::device().reminders()->cancel(id);
  Debug::log("Notification " + std::to_string(id) + " has been canceled.");
}

void LocalNotification::cancelAllNotifications() {
  if (!isInited()) return;
  Debug::log("Canceling all pending local notifications...");
  Run::device().reminders()->cancelAll();
  Debug::log("All notifications canceled.");
}

void LocalNotification::onNotifiInvoked(const Value& report) {
  Debug::log("(" + report["notificationId"].toText() + ") was app active when notifi was dispatched? " +
             report["isAppActive"].toText() + ". payload=" + report["payload"].toText());
  Framework::dispatchEventWith(FwEventType::LOCAL_NOTIFICATION_RECEIVED, report);
}

}  // namespace ravelo
