#include "server/Friends.h"

#include <string>
#include <vector>

#include "base/Json.h"
#include "base/Text.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Mail.h"
#include "server/Secrets.h"

namespace ravelo::Friends {
namespace {

constexpr std::size_t MOST_FRIENDS = 1000;
constexpr int LISTED_SCORES = 4;

struct Friend {
  std::string name;  // as the game wrote it
  std::int64_t id;
};

std::vector<Friend> known(const Call& call, const Value& names) {
  std::vector<Friend> friends;
  for (const auto& name : names.items()) {
    if (friends.size() == MOST_FRIENDS) break;
    if (const std::int64_t id = Accounts::find(call, name.text())) friends.push_back({name.toText(), id});
  }
  return friends;
}

}  // namespace

Value describe(Call& call) {
  Value names = Value::list();
  for (const auto name : Text::split(call.form.text("ids"), ","))
    names.push(name);
  Value friends = Value::map();
  for (const auto& [name, id] : known(call, names)) {
    friends.set(name, Value::map({{"Level", Player::load(call.database, id).level},
                                  {"Gift", Mail::wasSentToday(call, "gift", id) ? 0 : 1},
                                  {"HelpRequest", Mail::wasSentToday(call, "help_request", id) ? 0 : 1}}));
  }
  return Value::map({{"friends", friends}});
}

Value listLevels(Call& call) {
  Value levels = Value::map();
  for (const auto& [name, id] : known(call, Json::parse(call.form.text("friends")))) {
    levels.set(std::to_string(Player::load(call.database, id).level), name);
  }
  return Value::map({{"levels", levels}});
}

Value listBestScores(Call& call) {
  const int level = call.form.number("level");
  const auto friends = known(call, Json::parse(call.form.text("friends")));
  Value ofFriends = Value::list();
  Value ofAll = Value::list();
  auto rows = call.database.select(
      "SELECT score, players.id, public_id FROM results JOIN players ON players.id = results.player"
      " WHERE results.level = ? AND score > 0 AND players.id <> ? ORDER BY score DESC",
      level, call.player.id);
  while (rows.next()) {
    if (ofAll.size() < LISTED_SCORES) {
      ofAll.push(
          Value::map({{"idExternal", Accounts::externalId(rows.text(2))}, {"score", rows.integer(0)}}));
    }
    for (const auto& [name, id] : friends) {
      if (id == rows.integer(1) && ofFriends.size() < LISTED_SCORES) {
        ofFriends.push(Value::map({{"idExternal", name}, {"score", rows.integer(0)}}));
      }
    }
  }
  return Value::map({{"level", level}, {"friends", ofFriends}, {"all", ofAll}});
}

Value listInvited(Call&) {
  return Value::map({{"uids", Value::list()}});
}

Value makePostId(Call&) {
  return Secrets::randomHex(8);
}

}  // namespace ravelo::Friends
