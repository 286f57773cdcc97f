#include <gmock/gmock.h>

#include <string>

#include "ReminderKit.h"
#include "TestRun.h"
#include "base/Json.h"
#include "base/Lifetime.h"
#include "engine/core/Framework.h"
#include "engine/device/LocalNotification.h"
#include "engine/events/FwEventType.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "platform/graphics/Window.h"

namespace ravelo {

namespace {

using testing::HasSubstr;
using testing::Not;

struct LocalNotificationTest : TestRun, Lifetime {
  ReminderKit& startOn(const char* system) {
    run.reset();
    DeviceParts parts;
    parts.files = Files::below(folder);
    auto clock = std::make_unique<HandClock>();
    clock->setUnixMilliseconds(1'700'000'000'000);
    parts.clock = std::move(clock);
    auto kit = std::make_unique<ReminderKit>(system);
    auto& phone = *kit;
    parts.reminders = std::move(kit);
    device = std::make_unique<Device>(std::move(parts));
    run = std::make_unique<Run>(*device);
    LocalNotification::init();
    return phone;
  }
};

TEST_F(LocalNotificationTest, EachSystemGetsWhatItsKitWantsToKnow) {
  const std::pair<const char*, const char*> systems[] = {
      {"ios",
       R"({"notificationId":1,"title":"Ravelo","message":"Play!","time":1700000009000,"sound":"iosSound.caf"})"},
      {"android",
       R"({"notificationId":1,"title":"Ravelo","message":"Play!","time":1700000009000,"sound":"sample",)"
       R"("vibrate":false,"channelId":"RaveloChannel1"})"},
  };
  for (const auto& [system, record] : systems) {
    auto& phone = startOn(system);
    LocalNotification::scheduleNotification(1, 9, "Ravelo", "Play!");
    LocalNotification::scheduleNotification(2, 9, "Ravelo", "Play!");
    EXPECT_EQ(Json::write(phone.planned[1]), record);
    EXPECT_THAT(Debug::getAllLog(), HasSubstr("Scheduling new notification with id: 2 and alarmId:42"));
    LocalNotification::cancelLocalNotification(1);
    EXPECT_EQ(phone.planned.size(), 1U);
    LocalNotification::cancelAllNotifications();
    EXPECT_TRUE(phone.planned.empty());
  }
  EXPECT_TRUE((startOn("a fridge"), LocalNotification::isInited()));
  LocalNotification::scheduleNotification(1, 9, "Ravelo", "Play!");
  EXPECT_THAT(Debug::getAllLog(), Not(HasSubstr("alarmId")));
}

TEST_F(LocalNotificationTest, TheyAreWrittenInThePlayersLanguage) {
  auto& phone = startOn("ios");
  GameData::init();
  for (const auto& language : Locale::init()->getLocales()) {
    Settings::setSetting("LANGUAGE", language);
    Locale::init();
    for (const std::string kind : {"LIVES_RECHARGED_", "DAILY_BONUS_", "SEVEN_DAYS_"}) {
      const auto token = "NOTIFICATION_RETURN_" + kind;
      for (const char wording : std::string("12345"))
        EXPECT_TRUE(Locale::has(token + wording)) << language << token << wording;
      LocalNotification::remind(1, 9, token);
      EXPECT_THAT(phone.planned[1]["message"].toText(), Not(HasSubstr("NOTIFICATION")));
      EXPECT_EQ(phone.planned[1]["title"].toText(), "Ravelo");
    }
  }
}

TEST_F(LocalNotificationTest, TheGameHearsWhichOneWasOpened) {
  auto& phone = startOn("android");
  std::string heard;
  Framework::addEventListener(FwEventType::LOCAL_NOTIFICATION_RECEIVED,
                              listener([&](const Event& event) { heard = Json::write(event.data); }));
  const auto* report = R"({"type":"opened","notificationId":3,"isAppActive":false,"payload":"x"})";
  phone.onOpened(Json::parse(report));
  EXPECT_EQ(heard, report);
  EXPECT_THAT(Debug::getAllLog(),
              HasSubstr("(3) was app active when notifi was dispatched? false. payload=x"));
}

TEST_F(LocalNotificationTest, OtherDevicesOnlyLogThem) {
  LocalNotification::init();
  LocalNotification::scheduleNotification(1, 9, "Ravelo", "Play!");
  LocalNotification::cancelLocalNotification(1);
  LocalNotification::cancelAllNotifications();
  EXPECT_THAT(Debug::getAllLog(), HasSubstr("Scheduling new notification."));
  EXPECT_THAT(Debug::getAllLog(), Not(HasSubstr("canceled")));
}

}  // namespace

}  // namespace ravelo
