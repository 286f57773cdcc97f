#include "server/Wheel.h"

#include <algorithm>
#include <cstdint>
#include <stdexcept>

#include "account/wheel/WheelRules.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Inventory.h"
#include "server/Secrets.h"
#include "server/Tables.h"

namespace ravelo::Wheel {
namespace {

constexpr std::int64_t HOUR = 3600;

// Prizes without the odds by which they come.
Value rewards(const Value& sectors) {
  Value list = Value::list();
  for (const auto& sector : sectors.items())
    list.push(sector["reward"]);
  return list;
}

// Only prizes that the player can use already are drawn.
Value odds(const Call& call, const Value& sectors) {
  Value list = Value::list();
  for (const auto& sector : sectors.items()) {
    const Value booster = call.tables.booster(sector["reward"]["booster_type"].text());
    const bool isLocked = booster["allowed_from_level"].toInt() > call.player.level;
    list.push(Value::map({{"weight", isLocked ? Value(0) : sector["weight"]}}));
  }
  return list;
}

void pay(Call& call, const Value& reward) {
  const auto type = reward["type"].text();
  if (type == "jackpot") call.player.coins += reward["money"].toInt();
  if (type == "booster") Inventory::give(call, reward["booster_type"].text(), reward["count"].toInt());
  if (type == "unlimited_lives") Inventory::give(call, Inventory::UNLIMITED_LIVES, reward["count"].toInt());
}

// The player's midnight. Whoever moves his clock from one time zone to the next would have one every hour:
// from the last to the next it is half a day at least.
std::int64_t nextMidnight(std::int64_t now, int hoursEast, std::int64_t last) {
  const std::int64_t shift = std::clamp(hoursEast, -12, 14) * HOUR;
  const std::int64_t next = ((now + shift) / DAY + 1) * DAY - shift;
  return next - last < DAY / 2 ? next + DAY : next;
}

}  // namespace

Value describe(const Call& call) {
  const Value& wheel = call.tables.wheel;
  return Value::map(
      {{"active", wheel["active"]},
       {"wheel_price_stop", wheel["price"]},
       {"nextStopIsFree", 0},
       {"next_free_spin_time", call.player.nextFreeSpin},
       {"rewards_list", Value::map({{"free", rewards(wheel["free"])}, {"buy", rewards(wheel["buy"])}})}});
}

int pickSector(const Value& sectors) {
  std::uint64_t total = 0;
  for (const auto& sector : sectors.items())
    total += sector["weight"].toUint();
  if (total == 0) throw std::runtime_error("the wheel has nothing to win");
  std::uint64_t drawn = Secrets::randomBelow(total);
  int index = 0;
  for (; drawn >= sectors[index]["weight"].toUint(); ++index)
    drawn -= sectors[index]["weight"].toUint();
  return index;
}

Value stop(Call& call) {
  const Value& wheel = call.tables.wheel;
  Player& player = call.player;
  const int firstLevel =
      wheel.has("from_level") ? wheel["from_level"].toInt() : WheelRules::AVAILABLE_FROM_LEVEL;
  if (!wheel["active"].toFlag() || player.level < firstLevel) return Accounts::refuse(call, "no wheel yet");
  const bool free = call.now >= player.nextFreeSpin;
  const int price = free ? 0 : wheel["price"].toInt();
  if (player.coins < price) return Accounts::refuse(call, "too few coins");

  player.coins -= price;
  if (free) player.nextFreeSpin = nextMidnight(call.now, call.form.number("timezone"), player.nextFreeSpin);
  const Value& sectors = wheel[free ? "free" : "buy"];
  const int sector = pickSector(odds(call, sectors));
  pay(call, sectors[sector]["reward"]);

  Value answer = Accounts::answer(call);
  Value result = describe(call);
  result.set("wheel_id", sector);
  result.set("wheel_reward", sectors[sector]["reward"]);
  answer.set("wheel", result);
  return answer;
}

Value inform(Call& call) {
  Value answer = Accounts::answer(call);
  answer.set("wheel", describe(call));
  return answer;
}

}  // namespace ravelo::Wheel
