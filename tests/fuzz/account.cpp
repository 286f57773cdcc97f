#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <string>

#include "account/analytics/AnalyticsManager.h"
#include "account/boosters/UserBoosters.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "account/player/Statistic.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "match3/level/LevelInfo.h"
#include "platform/loop/Device.h"

using namespace ravelo;

namespace {

constexpr std::string_view ACCOUNT = R"({
  "ExternalID": "0123456789abcdef|gst", "AuthKey": "0123456789abcdef", "firstName": "Ada", "Money": 30,
  "Lives": 4, "LifeTime": 1699999000, "Level": 2, "currentWorld": 1, "total_moves": 31,
  "UserLevels": {"1": {"idLevels": 1, "level": 1, "loc": 1, "score": 12000, "star": 2, "repeat": 3,
                       "try_to_pass": 2, "complete": 1, "so_close": 1, "used_boosters": 0, "buyed_moves": 0}},
  "items": [{"id": 1, "subcode": "gb_pick", "enabled": true, "code": "powerup", "type": "in_game",
             "allowed_from_level": 8, "amount": 3},
            {"id": 2, "subcode": "unlimited_lives", "enabled": true, "code": "unlimited_lives",
             "dateExpired": 1700000100, "amount": 1}],
  "firstVisit": "2023-11-14 22:13:20", "lastVisit": "2023-11-14 22:13:20", "daysInGame": 0, "lastPayment": null,
  "isActivePayer": 0, "payerStatus": "not_payer", "cohort": "not_payer", "InvitedFriends": 0, "admin": 0,
  "detailed_debug": false, "soundLevel": "{\"sounds\":\"100\",\"voice\":\"100\",\"music\":\"100\"}",
  "last_share": null, "userNotifications": [{"code": 21, "id": 5, "params": "10|1"}], "promosHistory": {},
  "is_registr": 1, "countBoosters": 0, "locale": "en",
  "wheel": {"active": 1, "wheel_price_stop": 5, "rewards_list": {"free": {}, "buy": {}}}})";

// The fuzzer's bytes say what is broken.
struct Bytes {
  const std::uint8_t* data;
  std::size_t size;
  std::size_t next(std::size_t count) {
    if (size == 0) return 0;
    --size;
    return *data++ % count;
  }
};

Value nonsense(Bytes& bytes, const Value& account) {
  const Value all[] = {nullptr,
                       false,
                       true,
                       0,
                       -1,
                       1e308,
                       -1e308,
                       2147483647,
                       2147483648.0,
                       0.5,
                       std::numeric_limits<double>::quiet_NaN(),
                       std::numeric_limits<double>::infinity(),
                       "",
                       "0",
                       "-7",
                       "abc",
                       "guest",
                       "a|b|c",
                       "1e999",
                       std::string(1 << 20, 'x'),
                       std::string("\xff\0\xc0", 3),
                       "{\"sounds\":{},\"voice\":null,\"music\":\"loud\"}",
                       Value::list(),
                       Value::map(),
                       Value::list({Value::list({1})}),
                       Value::bytes("abc"),
                       Value::date(0),
                       account.clone(),
                       Value::map({{"1", "x"}}),
                       Value::list({Value::map({{"id", 1}})})};
  const auto choice = bytes.next(std::size(all) + 1);
  if (choice < std::size(all)) return all[choice];
  auto many = Value::list();
  for (int id = 0; id < 20000; ++id)
    many.push(Value::map({{"id", id}}));
  return many;
}

void damage(Value part, Bytes& bytes, const Value& account) {
  if (part.isList() && part.size() > 0) return damage(part[bytes.next(part.size())], bytes, account);
  if (part.entries().empty()) return;
  const std::string key = part.entries()[bytes.next(part.entries().size())].key;
  const auto way = bytes.next(8);
  if (way == 0)
    part.erase(key);
  else if (way < 4 && (part[key].isMap() || part[key].isList()))
    damage(part[key], bytes, account);
  else
    part.set(key, nonsense(bytes, account));
}

void demand(bool condition, const char* what) {
  if (condition) return;
  std::fprintf(stderr, "broken: %s\n", what);
  std::abort();
}

void play(Device& device) {
  auto& user = Framework::user();
  demand(user.Level() >= 1 && user.currentWorld() >= 1 && user.Life() >= 0, "progress");
  demand(std::isfinite(user.Money()) && user.Money() >= 0, "coins");
  demand(!user.ExternalIDClean().empty() && !user.AuthKey().empty() && user.FirstName().size() < 10000,
         "person");
  demand(user.soundLevel() >= 0 && user.soundLevel() <= 100, "volume");
  const int level = user.Level();
  Userlevels::startLevel(level);
  const auto info = Userlevels::getLevelInfo(level);
  demand(info && info->lastLevel, "no level to play");
  Userlevels::winLevel(level, 100, 1, 0, 0, 0);
  demand(Userlevels::getLevelById(level).complete, "result");
  UserBoosters::updateBoosters();
  UserBoosters::deleteBoosterByName("gb_pick", 1, false);
  demand(UserBoosters::getCountByName("gb_pick") >= 0, "boosters");
  AnalyticsManager::sendUserInitialData();
  Framework::user().stateText();
  for (int turn = 0; turn < 3; ++turn)
    device.turn();
}

}  // namespace

// Whatever a server says of a player, the game can be played; and a sound account later puts all right again.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const auto device = Device::headless(std::filesystem::temp_directory_path() / "ravelo_fuzz_account");
  Bytes bytes{data, size};
  const Value sound = Json::parse(ACCOUNT);
  Run run(*device);
  CommonVariables::Levels() = Value::map();
  for (int level = 1; level <= 20; ++level)
    CommonVariables::Levels().set(std::to_string(level),
                                  Value::map({{"settings", Value::map({{"movesLimit", 9}})}}));
  CommonVariables::Locations() =
      Json::parse(R"([{"id": 1, "idWorlds": 1, "level_from": 1, "level_to": 20}])");

  auto& application = CommonVariables::MainApp();
  application.createUser();
  Framework::user().setAuthKey("key of the setup server");
  for (bool isFirst = true; isFirst || bytes.size > 0; isFirst = false) {
    Value account = sound.clone();
    for (auto count = bytes.next(4) + 1; count > 0; --count)
      damage(account, bytes, sound);
    application.updateUserFW(bytes.next(50) == 0 ? nonsense(bytes, sound) : account);
    if (isFirst) application.initializeApplication();
    play(*device);
  }
  application.updateUserFW(sound.clone());
  demand(Framework::user().Money() == 30 && Framework::user().Level() == 2 && Framework::user().Life() == 4,
         "not mended");
  demand(Framework::user().AuthKey() == "0123456789abcdef", "key not mended");
  play(*device);
  return 0;
}
