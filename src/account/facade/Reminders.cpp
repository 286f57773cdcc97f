#include "account/facade/Reminders.h"

#include "account/lives/Lives.h"
#include "account/wheel/WheelController.h"
#include "engine/core/Run.h"
#include "engine/device/LocalNotification.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int DAY = 86400;  // seconds

}  // namespace

void Reminders::begin() {
  if (!LocalNotification::isInited()) return;
  auto& self = Run::get<Reminders>();
  auto& device = Run::device();
  LocalNotification::cancelAllNotifications();  // those of the last run
  device.addEventListener(Device::ACTIVATE,
                          self.listener([](const Event&) { LocalNotification::cancelAllNotifications(); }));
  for (const auto end : {Device::DEACTIVATE, Device::EXITING})
    device.addEventListener(end, self.listener(&Reminders::plan));
}

void Reminders::plan() const {
  LocalNotification::cancelAllNotifications();
  // Whoever still has lives can play on.
  if (const auto& lives = Lives::instance(); !lives.hasLives())
    LocalNotification::remind(LocalNotification::NOTIFICATION_RETURN_LIVES_RECHARGED_ID,
                              lives.timeUntilFull(), "NOTIFICATION_RETURN_LIVES_RECHARGED_");
  // After a day the wheel has a free turn, whenever the last one was.
  if (WheelController::instance().isActive())
    LocalNotification::remind(LocalNotification::NOTIFICATION_RETURN_DAILY_BONUS_ID, DAY,
                              "NOTIFICATION_RETURN_DAILY_BONUS_");
  LocalNotification::remind(LocalNotification::NOTIFICATION_RETURN_SEVEN_DAYS_ID, 7 * DAY,
                            "NOTIFICATION_RETURN_SEVEN_DAYS_");
}

}  // namespace ravelo
