#include "server/Accounts.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "base/Date.h"
#include "base/Json.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Friends.h"
#include "server/Inventory.h"
#include "server/Levels.h"
#include "server/Networks.h"
#include "server/Promotions.h"
#include "server/Secrets.h"
#include "server/Shop.h"
#include "server/Tables.h"
#include "server/Wheel.h"

namespace ravelo::Accounts {
namespace {

constexpr std::string_view GUEST = "|gst";
constexpr std::size_t LONGEST_IDENTITY = 200;
constexpr std::size_t LONGEST_SOUND_LEVEL = 200;
constexpr std::size_t KEY_ID_LENGTH = 16;
constexpr std::int64_t LONGEST_START = 30 * DAY;  // that somebody plays before he first meets this server
constexpr int KEYS_PER_PLAYER = 100;  // a phone stays open for days, while its player starts other games
constexpr std::string_view FULL_VOLUME = R"({"sounds":"100","voice":"100","music":"100"})";

Value dateText(std::int64_t seconds) {
  if (seconds == 0) return nullptr;
  return Date::format(static_cast<double>(seconds) * 1000, "yyyy-MM-dd HH:mm:ss", true);
}

std::string giveKey(const Call& call, std::int64_t player) {
  const std::string key = Secrets::randomHex(32);
  call.database.change("INSERT INTO keys (id, digest, player, issued) VALUES (?, ?, ?, ?)",
                       key.substr(0, KEY_ID_LENGTH), Secrets::digest(key), player, call.now);
  call.database.change(
      "DELETE FROM keys WHERE player = ?1 AND rowid NOT IN"
      " (SELECT rowid FROM keys WHERE player = ?1 ORDER BY rowid DESC LIMIT ?2)",
      player, KEYS_PER_PLAYER);
  return key;
}

bool isGuest(std::string_view identity) {
  return identity.size() > GUEST.size() && identity.size() <= LONGEST_IDENTITY && identity.ends_with(GUEST);
}

// The player whose identity this is; 0 if there is none, or if it proves nothing.
std::int64_t identify(const Call& call, std::string_view identity) {
  if (const std::int64_t player = Networks::loggedIn(call, identity)) return player;
  return isGuest(identity) ? findGuest(call, Secrets::digest(identity)) : 0;
}

}  // namespace

std::string guestOf(std::string_view device) {
  return std::string(device) + std::string(GUEST);
}

std::int64_t findGuest(const Call& call, const std::string& device) {
  auto rows = call.database.select("SELECT id FROM players WHERE device = ?", device);
  return rows.next() ? rows.integer(0) : 0;
}

std::int64_t findOrCreate(const Call& call, const std::string& device) {
  if (const std::int64_t guest = findGuest(call, device)) return guest;

  const Value& start = call.tables.newPlayer;
  auto created = call.database.select(
      "INSERT INTO players (device, public_id, first_visit, coins, lives, life_time, sound_level, level)"
      " VALUES (?1, ?2, ?3, ?4, ?5, ?3, ?6, ?7) RETURNING id",
      device, Secrets::randomHex(8), call.now, start["coins"].toInt(), call.tables.maxLives(), FULL_VOLUME,
      std::max(1, start["level"].toInt()));
  created.next();
  const std::int64_t id = created.integer(0);
  while (created.next()) {
  }
  return id;
}

Value enter(Call& call, std::string_view identity) {
  std::int64_t player = identify(call, identity);
  if (player == 0 && isGuest(identity)) player = findOrCreate(call, Secrets::digest(identity));
  if (player == 0) return false;
  return Value::map({{"idExternal", identity},
                     {"authKey", giveKey(call, player)},
                     {"network", identity.substr(identity.rfind('|') + 1)},
                     {"connected", isGuest(identity) ? "0" : "1"}});
}

bool login(Call& call, std::string_view key, bool canHaveWaited) {
  auto rows =
      call.database.select("SELECT digest, player FROM keys WHERE id = ?", key.substr(0, KEY_ID_LENGTH));
  if (!rows.next() || !Secrets::equal(rows.text(0), Secrets::digest(key))) return false;
  const bool hasWaited = canHaveWaited && call.form.has("queued");
  const std::int64_t doer = hasWaited ? identify(call, call.form.text("eid")) : 0;
  call.player = Player::load(call.database, doer ? doer : rows.integer(1));
  if (hasWaited) {
    const std::int64_t time = std::atoll(call.form.text("time").c_str());
    call.now =
        std::min(call.now, std::max({time, call.player.playedUntil, call.player.firstVisit - LONGEST_START}));
  }
  call.player.regainLives(call.tables.maxLives(), call.tables.secondsPerLife(), call.now);
  return true;
}

Value describe(const Call& call) {
  const Player& player = call.player;
  const Shop::Payer payer = Shop::payer(call);
  return Value::map({
      {"Money", player.coins},
      {"Lives", player.lives},
      {"LifeTime", player.lifeTime},
      {"Level", player.level},
      {"UserLevels", Levels::describeResults(call)},
      {"total_moves", player.totalMoves},
      {"items", Inventory::describe(call)},
      {"firstVisit", dateText(player.firstVisit)},
      {"lastVisit", dateText(player.lastVisit)},
      {"daysInGame", (call.now - player.firstVisit) / DAY},
      {"lastPayment", dateText(payer.lastPayment)},
      {"isActivePayer", payer.status == "active_payer" ? 1 : 0},
      {"payerStatus", payer.status},
      {"cohort", payer.cohort},
      {"InvitedFriends", 0},
      {"admin", call.tables.gameConfig["ADMIN"]},
      {"detailed_debug", false},
      {"soundLevel", player.soundLevel},
      {"last_share", dateText(player.lastShare)},
      {"userNotifications", Friends::describeNews(call)},
      {"promosHistory", Promotions::describeHistory(call)},
      {"wheel", Wheel::describe(call)},
  });
}

Value serverTimes(const Call& call, Value answer) {
  answer.set("stime", call.now);
  answer.set("ndtime", (call.now / DAY + 1) * DAY);
  return answer;
}

Value answer(const Call& call) {
  return Value::map({{"success", true}, {"account", describe(call)}});
}

Value refuse(const Call& call, std::string_view reason) {
  Value refused = refusal(reason);
  refused.set("account", describe(call));
  return refused;
}

std::int64_t find(const Call& call, std::string_view externalId) {
  if (const std::int64_t player = Networks::find(call, externalId)) return player;
  auto rows = call.database.select("SELECT id FROM players WHERE public_id = ?",
                                   externalId.substr(0, externalId.find('|')));
  return rows.next() ? rows.integer(0) : 0;
}

Value externalId(std::string_view publicId) {
  return guestOf(publicId);
}

Value refresh(Call& call) {
  return serverTimes(call, answer(call));
}

Value storeSoundLevel(Call& call) {
  const std::string& text = call.form.text("level");
  const Value volumes = Json::parse(text, nullptr, {.size = LONGEST_SOUND_LEVEL});
  const bool whole = volumes.has("sounds") && volumes.has("voice") && volumes.has("music");
  if (!volumes.isNumber() && !whole) return refusal("volume");
  call.player.soundLevel = text;
  return Value::map({{"success", true}});
}

Value giveShareBonus(Call& call) {
  const Value& config = call.tables.gameConfig;
  const std::string reward = config["SHARE_BONUS_REWARD_NAME"].toText();
  if (call.form.text("reward_name") != reward || call.player.level < config["SHARE_BONUS_LEVEL"].toInt() ||
      call.now / DAY <= call.player.lastShare / DAY)
    return refuse(call, "no share bonus today");
  call.player.lastShare = call.now;
  Inventory::give(call, reward, 1);
  return answer(call);
}

Value acknowledge(Call&) {
  return Value::map({{"success", true}});
}

}  // namespace ravelo::Accounts
