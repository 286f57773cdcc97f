#include "server/Networks.h"

#include "base/Text.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Friends.h"
#include "server/Inventory.h"
#include "server/Secrets.h"
#include "server/Tables.h"

namespace ravelo::Networks {
namespace {

bool isProven(const Call& call, const std::string& name) {
  const std::string& proof = call.form.text("external_data");
  const auto signature = proof.rfind('.');
  if (call.networkKey.empty() || signature == proof.npos || !proof.starts_with(name + '.')) return false;
  if (signature <= name.size()) return false;  // it has no time
  const std::string content = proof.substr(0, signature);
  return Secrets::equal(proof.substr(signature + 1), Secrets::sign(call.networkKey, content)) &&
         Text::toNumber(content.substr(name.size() + 1)) >= static_cast<double>(call.now);
}

// How the device that calls is stored, by its guest's identity.
std::string callingDevice(const Call& call) {
  return Secrets::digest(Accounts::guestOf(call.form.text("gid")));
}

Value balance(const Call& call, std::int64_t id) {
  const Player player = Player::load(call.database, id);
  auto boosters =
      call.database.select("SELECT ifnull(sum(amount), 0) FROM items WHERE player = ? AND code <> ?", id,
                           Inventory::UNLIMITED_LIVES);
  boosters.next();
  return Value::map({{"coins", player.coins},
                     {"credits", 0},
                     {"boosters", boosters.integer(0)},
                     {"progress", player.level * 100 / call.tables.lastPlayableLevel()},
                     {"level", player.level}});
}

// Whether the guest has something that the account lacks. Levels that an earlier login has left him are
// nothing new until he plays on.
bool isWorthAsking(const Call& call, std::int64_t guest, std::int64_t account) {
  if (call.database.select("SELECT 1 FROM payments WHERE player = ?", guest).next()) return true;
  const Player player = Player::load(call.database, guest);
  if (player.level == 1) return false;
  const bool isAhead = player.playedUntil > 0 && player.level > Player::load(call.database, account).level;
  return isAhead || player.coins > 0 || balance(call, guest)["boosters"].toInt() > 0;
}

// The device's guest and the account are one person.
void join(const Call& call, const std::string& device, const std::string& name) {
  call.database.change(
      "UPDATE players SET account = (SELECT player FROM networks WHERE name = ?) WHERE device = ?", name,
      device);
}

void takeAlong(const Call& call, const std::string& device, const std::string& name) {
  call.database.change(
      "INSERT INTO networks (name, player) VALUES (?, ?) ON CONFLICT DO UPDATE SET player = excluded.player",
      name, Accounts::takeFromDevice(call, device));
  join(call, device, name);
}

// With a key, and how the player stands now.
Value enter(Call& call, std::string_view identity) {
  const Value key = Accounts::enter(call, identity);
  if (!key.isMap()) return refusal("identity");
  Accounts::login(call, key["authKey"].text());
  const Value account = Accounts::serverTimes(call, Value::map({{"account", Accounts::describe(call)}}));
  return Value::map({{"success", true}, {"userAuthData", key}, {"userData", account}});
}

}  // namespace

Value change(Call& call) {
  const std::string& name = call.form.text("eid");
  if (!Accounts::login(call, call.form.text("ak"))) return refusal("key");
  if (call.form.text("gid").empty() || !isProven(call, name)) return refusal("login");

  const std::string device = callingDevice(call);
  // Without one, whoever is logged in has been the guest.
  const std::int64_t guest =
      loggedIn(call, name) ? Accounts::findGuest(call, device) : Accounts::findOrCreateGuest(call, device);
  const std::int64_t account = find(call, name);
  if (account == 0) {
    takeAlong(call, device, name);
    Friends::thankForInviting(call, name);
  }
  const bool hasTwoGames = account != 0 && isWorthAsking(call, guest, account);
  call.database.change("INSERT OR REPLACE INTO logins (device, name, settled) VALUES (?, ?, ?)", device, name,
                       !hasTwoGames);
  if (!hasTwoGames) return enter(call, name);
  return Value::map({{"success", true},
                     {"choose_balance",
                      Value::map({{"guest", balance(call, guest)}, {"social", balance(call, account)}})}});
}

Value chooseBalance(Call& call) {
  const std::string& name = call.form.text("eid");
  const std::string& choice = call.form.text("activeBalance");
  if (!Accounts::login(call, call.form.text("ak"))) return refusal("key");
  const std::string device = callingDevice(call);
  auto question =
      call.database.select("SELECT settled FROM logins WHERE device = ? AND name = ?", device, name);
  if (!question.next() || (choice != "guest" && choice != "social")) return refusal("choice");

  const bool isOpen = question.integer(0) == 0;  // else the answer was lost, and is asked for again
  if (isOpen) choice == "guest" ? takeAlong(call, device, name) : join(call, device, name);
  call.database.change("UPDATE logins SET settled = 1 WHERE device = ?", device);
  return enter(call, name);
}

Value leave(Call& call) {
  if (!Accounts::login(call, call.form.text("ak"))) return refusal("key");
  call.database.change("DELETE FROM logins WHERE device = ?", callingDevice(call));
  return enter(call, Accounts::guestOf(call.form.text("gid")));
}

std::int64_t loggedIn(const Call& call, std::string_view name) {
  auto rows = call.database.select(
      "SELECT player FROM logins JOIN networks USING (name) WHERE device = ? AND name = ? AND settled",
      callingDevice(call), name);
  return rows.next() ? rows.integer(0) : 0;
}

std::string nowKnownAs(const Call& call, std::string_view identity) {
  const std::string device = callingDevice(call);
  auto rows = call.database.select(
      "SELECT name FROM logins JOIN networks USING (name) LEFT JOIN players USING (device)"
      " WHERE device = ? AND settled AND networks.player = ifnull(account, networks.player)",
      device);
  return Secrets::digest(identity) == device && rows.next() ? rows.text(0) : std::string(identity);
}

std::int64_t find(const Call& call, std::string_view name) {
  auto rows = call.database.select("SELECT player FROM networks WHERE name = ?", name);
  return rows.next() ? rows.integer(0) : 0;
}

std::string nameOf(const Call& call, std::int64_t player) {
  auto rows = call.database.select("SELECT name FROM networks WHERE player = ?", player);
  return rows.next() ? rows.text(0) : "";
}

}  // namespace ravelo::Networks
