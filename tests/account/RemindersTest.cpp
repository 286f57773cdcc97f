#include <gmock/gmock.h>

#include <memory>
#include <vector>

#include "../engine/ReminderKit.h"
#include "../engine/TestRun.h"
#include "account/facade/Reminders.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "account/wheel/WheelController.h"
#include "engine/core/Framework.h"
#include "engine/device/LocalNotification.h"
#include "engine/transport/Time.h"
#include "platform/graphics/Window.h"

namespace ravelo {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int MINUTE = 60, DAY = 86400;

// A phone whose player comes and goes.
struct RemindersTest : testing::Test {
  using Run = ravelo::Run;  // not GoogleTest's function of that name

  RemindersTest() {
    DeviceParts parts;
    parts.files = Files::below(folder.path);
    parts.clock = std::make_unique<HandClock>();
    auto phone = std::make_unique<ReminderKit>("android");
    kit = phone.get();
    parts.reminders = std::move(phone);
    device = std::make_unique<Device>(std::move(parts));
    run = std::make_unique<Run>(*device);
    LocalNotification::init();
    Reminders::begin();
  }
  // Which ones wait, and after how many seconds they come.
  std::vector<std::pair<int, int>> planned() const {
    std::vector<std::pair<int, int>> all;
    for (const auto& [id, reminder] : kit->planned)
      all.emplace_back(id,
                       static_cast<int>(reminder["time"].toNumber() / 1000 - Time::serverUnixTime() + 0.5));
    return all;
  }

  const TestFolder folder;
  ReminderKit* kit = nullptr;
  std::unique_ptr<Device> device;
  std::unique_ptr<Run> run;
};

TEST_F(RemindersTest, AreTrueForWhoeverIsAwayAndGoneWhenHeIsBack) {
  auto& user = Framework::user();
  user.setLevel(3);
  device->setActive(false);
  EXPECT_THAT(planned(), ElementsAre(std::pair(3, 7 * DAY))) << "there is no wheel yet, and lives are full";
  device->setActive(true);
  EXPECT_THAT(planned(), IsEmpty());

  user.setLevel(10);
  WheelController::instance().setWheelInfo(Value::map({{"wheel", Value::map({{"active", 1}})}}));
  user.Life = 0;
  user.LifeTime = Time::serverUnixTime() - 10 * MINUTE;
  device->setActive(false);
  EXPECT_THAT(planned(),
              ElementsAre(std::pair(1, (5 * 30 - 10) * MINUTE), std::pair(2, DAY), std::pair(3, 7 * DAY)));
}

}  // namespace

}  // namespace ravelo
