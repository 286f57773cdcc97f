#include "server/Setup.h"

#include "base/Base64.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Levels.h"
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

}  // namespace

Value sendGameData(Call& call) {
  Value config = call.tables.gameConfig.clone();
  config.set("SERVER_TIME", call.now);
  config.set("MESSAGE_AT_START", newsFor(call));
  Value answer = Value::map({{"gameConfig", config}});
  if (call.form.has("loadUserAuthData")) {
    Value key = sendKey(call);
    if (!key.has("authKey")) return key;
    answer.set("userAuthData", key);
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
    key = sendKey(call);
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
  const Value key = Accounts::enter(call, call.form.text("eid"));
  return key.isMap() ? key : refusal("identity");
}

}  // namespace ravelo::Setup
