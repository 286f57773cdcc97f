#include "server/Setup.h"

#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Tables.h"

namespace ravelo::Setup {
namespace {

// What the game tells its player when it is ready: the name of a text.
std::string_view newsOf(Database::Fate fate) {
  if (fate == Database::Fate::FORGOTTEN) return "NOTHING_IS_SAVED";
  return fate == Database::Fate::BEGUN_ANEW ? "PROGRESS_IS_DAMAGED" : "";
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
  config.set("MESSAGE_AT_START", newsOf(call.database.fate()));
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

Value sendAccount(Call& call) {
  return Accounts::login(call, call.form.text("ak")) ? userData(call) : refusal("key");
}

Value sendKey(Call& call) {
  const Value key = Accounts::enter(call, call.form.text("eid"));
  return key.isMap() ? key : refusal("identity");
}

Value refuseNetwork(Call&) {
  return Value::map({{"error", "only guests play here"}});
}

}  // namespace ravelo::Setup
