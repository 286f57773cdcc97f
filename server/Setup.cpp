#include "server/Setup.h"

#include "base/Base64.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Levels.h"
#include "server/Networks.h"
#include "server/Tables.h"

namespace ravelo::Setup {
namespace {

constexpr Json::Limits LARGEST_RECORD{.size = 1u << 20};

// What the game tells its player when it is ready: the name of a text, or parts of one.
Value newsFor(const Call& call) {
  if (call.database.isForgetful()) return "NOTHING_IS_SAVED";
  Value parts = Value::list();
  auto rows = call.database.select("SELECT text FROM news ORDER BY text");
  while (rows.next()) {
    if (rows.text(0) == "PROGRESS_IS_DAMAGED") return rows.text(0);
    parts.push(parts.size() == 0 ? "t|PROGRESS_IS_PARTLY_DAMAGED" : ",");
    parts.push(" ");
    parts.push("t|" + rows.text(0));
  }
  return parts.size() == 0 ? Value("") : parts;
}

Value keyFor(Call& call, std::string_view identity) {
  const Value key = Accounts::enter(call, identity);
  return key.isMap() ? key : refusal("identity");
}

Value userData(Call& call) {
  // The game has just started, and the level that was begun before is gone. Its life comes back: with the
  // last one at stake, the game would not let the player begin another.
  if (const int stake = call.player.stake; stake > 0) {
    call.player.gainLives(stake, call.tables.maxLives());
    call.player.stake = -stake;
  }
  Value account = Accounts::describe(call);
  if (call.player.lastVisit == 0) {  // a new player is greeted as one
    account.set("is_registr", 1);
    account.set("countBoosters", 0);
  }
  call.player.lastVisit = call.now;
  return Accounts::serverTimes(call, Value::map({{"account", account}}));
}

// Whoever has won a level plays this game, and no other.
bool isBegun(const Player& player) {
  return player.level > 1;
}

// The best game of another device. Its player may have lost that device's name, or moved here with his data.
Value findGame(const Call& call) {
  auto rows = call.database.select(
      "SELECT id, level, last_visit FROM players WHERE id <> ? AND level > 1"
      " ORDER BY level DESC, last_visit DESC LIMIT 1",
      call.player.id);
  if (!rows.next()) return Value::map({{"id", 0}, {"level", 0}});
  return Value::map({{"id", rows.integer(0)}, {"level", rows.integer(1)}, {"lastVisit", rows.integer(2)}});
}

}  // namespace

Value sendGameData(Call& call) {
  Value config = call.tables.gameConfig.clone();
  config.set("SERVER_TIME", call.now);
  config.set("MESSAGE_AT_START", newsFor(call));
  if (call.isAtHome) config.set("NEW_GAME", false);
  Value answer = Value::map({{"gameConfig", config}});
  if (call.form.has("loadUserAuthData")) {
    Value key = keyFor(call, call.form.text("eid"));
    if (!key.has("authKey")) return key;
    answer.set("userAuthData", key);
    if (call.isAtHome && Accounts::login(call, key["authKey"].toText()) && !isBegun(call.player))
      config.set("NEW_GAME", findGame(call));
  }
  if (!call.form.has("ak")) return answer;

  if (!Accounts::login(call, call.form.text("ak"))) return refusal("key");
  // The game has its own copy of these tables, but a level that was edited a minute ago is played at once.
  answer.set("gameData", call.tables.gameData);
  answer.set("gameTokens", call.tables.tokens);
  answer.set("viralTokens", call.tables.viralTokens);
  answer.set("userData", userData(call));
  return answer;
}

Value readRecord(const Form& form) {
  const auto packed = Base64::decode(form.text("full_user_data"));
  const auto text = packed ? Zlib::uncompress(*packed, LARGEST_RECORD.size) : std::nullopt;
  return text ? Json::parse(*text, nullptr, LARGEST_RECORD) : Value();
}

Value sendAccount(Call& call) {
  Value key;
  if (!Accounts::login(call, call.form.text("ak"))) {
    if (!call.content.isMap()) return refusal("key");
    key = keyFor(call, call.form.text("eid"));
    if (!Accounts::login(call, key["authKey"].toText())) return key;
  }
  // Of all that the record says, coins, boosters and lives among it, the level alone can have grown away from
  // here.
  if (call.content.isMap()) Levels::catchUp(call, call.content["Level"].toInt());
  const Value answer = userData(call);
  if (Value account = answer["account"]; key.isMap()) {
    account.set("AuthKey", key["authKey"]);
    account.set("ExternalID", key["idExternal"]);
  }
  return answer;
}

Value sendKey(Call& call) {
  return keyFor(call, Networks::nowKnownAs(call, call.form.text("eid")));
}

Value giveFoundGame(Call& call) {
  if (!call.isAtHome || !Accounts::login(call, keyFor(call, call.form.text("eid"))["authKey"].toText()))
    return refusal("game");
  if (isBegun(call.player)) return Value::map({{"success", true}});  // asked again after a lost answer
  const int found = findGame(call)["id"].toInt();
  if (found == 0) return refusal("game");
  // The two change their devices. No device may have two games, not even for a moment.
  const auto deviceOf = [&](std::int64_t player) {
    auto rows = call.database.select("SELECT device FROM players WHERE id = ?", player);
    return rows.next() ? rows.text(0) : "";
  };
  const auto setDevice = [&](std::int64_t player, const std::string& device) {
    call.database.change("UPDATE players SET device = ? WHERE id = ?", device, player);
  };
  const std::string here = deviceOf(call.player.id), there = deviceOf(found);
  setDevice(call.player.id, "");
  setDevice(found, here);
  setDevice(call.player.id, there);
  return Value::map({{"success", true}});
}

}  // namespace ravelo::Setup
