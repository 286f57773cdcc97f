#include "TestRun.h"
#include "base/Date.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

using TimeTest = TestRun;

TEST_F(TimeTest, TheServersClockGoesOnWhateverTheDevicesClockSays) {
  Time::initialize();
  EXPECT_EQ(Time::serverUnixTime(), 1'700'000'000);
  EXPECT_EQ(Time::serverTime(), 0);

  device->handClock()->advance(1999);
  Time::updateTimes(Value::map({{"stime", "1800000000"}, {"ndtime", 1'800'010'000}}));
  device->handClock()->setUnixMilliseconds(5'000);
  const int offset = Time::getLocalToServerTimeOffsetInSeconds();
  EXPECT_EQ(Time::serverTime(), 1'800'000'000 - offset);
  EXPECT_EQ(Time::nextDayTime(), 1'800'010'000 - offset);

  // One late tick makes up for all the time since.
  device->handClock()->advance(2501);
  turns(1);
  EXPECT_EQ(Time::serverUnixTime(), 1'800'000'003);
  EXPECT_EQ(Time::serverDate(), Date::startOfLocalDay(1'800'000'003'000.0));

  for (const Value& stime : {Value(), Value("soon"), Value(0), Value::map()}) {
    Time::updateTimes(Value::map({{"stime", stime}}));
    EXPECT_EQ(Time::serverUnixTime(), 1'800'000'003);
  }
}

TEST_F(TimeTest, AZoneThatCanNotBeIsNone) {
  const int ownZone = -device->clock().timeZoneOffset() * 60;
  for (const auto& [offset, seconds] :
       {std::pair<Value, int>{"-240", -14400}, {2147483647, 0}, {"-99999", 0}}) {
    Settings::setSetting("SERVER_TIME_OFFSET", offset);
    EXPECT_EQ(Time::getLocalToServerTimeOffsetInSeconds(), ownZone + seconds) << offset.toText();
  }
}

TEST_F(TimeTest, DatesAreFoundInTexts) {
  const auto day = [](std::string_view text) {
    return Date::format(Time::parseDate(text), "yyyy-MM-dd", true);
  };
  EXPECT_EQ(day("shared on 2024-05-31 at noon"), "2024-05-31");
  EXPECT_EQ(day(""), "1970-02-01");
  EXPECT_EQ(day("never"), "1970-02-01");
  EXPECT_EQ(Time::parseUTCDate("at 2024-05-31 10:20:30Z"),
            Date::fromUtc({.year = 2024, .month = 5, .day = 31, .hours = 10, .minutes = 20, .seconds = 30}));
  EXPECT_FALSE(Time::parseUTCDate("2024-05-31"));
  EXPECT_EQ(Time::getCurrentFBDateTime(), "2023-11-14T22:13:20+0000");
}

}  // namespace

}  // namespace ravelo
