#include "server/Friends.h"

#include <string>
#include <vector>

#include "base/Text.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Mail.h"
#include "server/Networks.h"
#include "server/Secrets.h"
#include "server/Tables.h"

namespace ravelo::Friends {
namespace {

constexpr int LISTED_SCORES = 4;
constexpr std::size_t LONGEST_NAME = 200;

struct Friend {
  std::string name;  // as the game wrote it
  std::int64_t id;
};

std::vector<Friend> known(const Call& call, std::string_view field) {
  std::vector<Friend> friends;
  for (const auto& name : call.form.list(field))
    if (const std::int64_t id = Accounts::find(call, name)) friends.push_back({name, id});
  return friends;
}

}  // namespace

Value describe(Call& call) {
  Value friends = Value::map();
  for (const auto& [name, id] : known(call, "ids"))
    friends.set(name, Value::map({{"Level", Player::load(call.database, id).level},
                                  {"Gift", Mail::wasSentToday(call, "gift", id) ? 0 : 1},
                                  {"HelpRequest", Mail::wasSentToday(call, "help_request", id) ? 0 : 1}}));
  return Value::map({{"friends", friends}});
}

Value listLevels(Call& call) {
  Value levels = Value::map();
  for (const auto& [name, id] : known(call, "friends"))
    levels.set(std::to_string(Player::load(call.database, id).level), name);
  return Value::map({{"levels", levels}});
}

Value listBestScores(Call& call) {
  const int level = call.form.number("level");
  const auto friends = known(call, "friends");
  Value ofFriends = Value::list();
  Value ofAll = Value::list();
  auto rows = call.database.select(
      "SELECT score, players.id, public_id FROM results JOIN players ON players.id = results.player"
      " WHERE results.level = ? AND score > 0 AND players.id <> ? ORDER BY score DESC",
      level, call.player.id);
  while (rows.next()) {
    if (ofAll.size() < LISTED_SCORES)
      ofAll.push(
          Value::map({{"idExternal", Accounts::externalId(rows.text(2))}, {"score", rows.integer(0)}}));
    for (const auto& [name, id] : friends)
      if (id == rows.integer(1) && ofFriends.size() < LISTED_SCORES)
        ofFriends.push(Value::map({{"idExternal", name}, {"score", rows.integer(0)}}));
  }
  return Value::map({{"level", level}, {"friends", ofFriends}, {"all", ofAll}});
}

Value makePostId(Call&) {
  return Secrets::randomHex(8);
}

// Invitations

Value noteInvited(Call& call) {
  for (const auto& name : call.form.list("uids")) {
    if (name.size() > LONGEST_NAME || Networks::find(call, name) != 0) continue;
    call.database.change("INSERT OR IGNORE INTO invitations (player, name) VALUES (?, ?)", call.player.id,
                         name);
  }
  return Value::map({{"success", true}});
}

Value listInvited(Call& call) {
  Value names = Value::list();
  auto rows =
      call.database.select("SELECT name FROM invitations WHERE player = ? ORDER BY id", call.player.id);
  while (rows.next())
    names.push(rows.text(0));
  return Value::map({{"uids", names}});
}

void thankForInviting(Call& call, std::string_view newcomer) {
  const int coins = call.tables.gameConfig["INVITE_FRIEND_BONUS"].toInt();
  if (coins <= 0) return;
  call.database.change(
      "UPDATE players SET coins = coins + ? WHERE id IN (SELECT player FROM invitations WHERE name = ? AND "
      "coins = 0)",
      coins, newcomer);
  call.database.change("UPDATE invitations SET coins = ? WHERE name = ? AND coins = 0", coins, newcomer);
}

Value describeNews(const Call& call) {
  constexpr int FRIEND_HAS_COME = 21;
  Value news = Value::list();
  auto rows = call.database.select(
      "SELECT id, coins FROM invitations WHERE player = ? AND coins > 0 AND NOT told", call.player.id);
  while (rows.next())
    news.push(Value::map({{"id", rows.integer(0)},
                          {"code", FRIEND_HAS_COME},
                          {"params", std::to_string(rows.integer(1)) + "|1"}}));
  return news;
}

Value forgetNews(Call& call) {
  for (const auto& id : call.form.list("notificationId"))
    call.database.change("UPDATE invitations SET told = 1 WHERE id = ? AND player = ?", Text::leadingInt(id),
                         call.player.id);
  return Value::map({{"success", true}});
}

}  // namespace ravelo::Friends
