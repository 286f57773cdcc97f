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

bool isWorthKeeping(const Call& call, std::int64_t player) {
  return Player::load(call.database, player).level > 1 ||
         call.database.select("SELECT 1 FROM payments WHERE player = ?", player).next();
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
      loggedIn(call, name) ? Accounts::findGuest(call, device) : Accounts::findOrCreate(call, device);
  const bool isFree = nameOf(call, guest).empty();
  const bool isAsked = isFree && isWorthKeeping(call, guest);
  std::int64_t account = find(call, name);
  if (account == 0) {
    // He has been the guest so far, and has won nothing: the next guest begins anew. Unless he has an account
    // already, and a damaged file has only lost its name.
    if (isFree && !isAsked)
      call.database.change("UPDATE OR IGNORE players SET device = ? WHERE id = ?", Secrets::digest(name),
                           guest);
    account = Accounts::findOrCreate(call, Secrets::digest(name));
    call.database.change("INSERT INTO networks (name, player) VALUES (?, ?)", name, account);
    Friends::thankForInviting(call, name);
  }
  call.database.change("INSERT OR REPLACE INTO logins (device, name, settled) VALUES (?, ?, ?)", device, name,
                       !isAsked);
  if (!isAsked) return enter(call, name);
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
  if (isOpen && choice == "guest")
    call.database.change("UPDATE networks SET player = ? WHERE name = ?", Accounts::findGuest(call, device),
                         name);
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
      " WHERE device = ? AND settled AND networks.player = ifnull(players.id, networks.player)",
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
