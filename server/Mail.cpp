#include "server/Mail.h"

#include <string>

#include "base/Json.h"
#include "base/Text.h"
#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Inventory.h"
#include "server/Networks.h"
#include "server/Tables.h"

namespace ravelo::Mail {
namespace {

constexpr std::size_t LONGEST_MESSAGE = 10'000;

bool isKnown(const Call& call, std::string_view code) {
  for (const auto& message : call.tables.gameData["messages"].items())
    if (message["code"].text() == code) return true;
  return false;
}

// A gift of "boosters" is the first one of the list.
std::string_view giftBooster(const Call& call) {
  return call.tables.gameData["powerUps"][0]["code"].text();
}

// False if the player has no room for it.
bool payOut(Call& call, std::string_view currency, int amount) {
  const int maximum = call.tables.maxLives();
  if (currency == "life") {
    if (call.player.lives >= maximum) return false;
    call.player.gainLives(amount, maximum);
  }
  if (currency == "coins") call.player.coins += amount;
  if (currency == "boosters") Inventory::give(call, giftBooster(call), amount);
  return true;
}

void post(const Call& call, std::int64_t receiver, std::string_view type, std::string_view currency,
          int amount) {
  call.database.change(
      "INSERT INTO mail (player, sender, type, currency, amount, sent) VALUES (?, ?, ?, ?, ?, ?)", receiver,
      call.player.id, type, currency, amount, call.now);
}

bool openOne(Call& call, int id) {
  auto rows = call.database.select(
      "SELECT type, currency, amount, sender FROM mail WHERE id = ? AND player = ? AND handled = 0", id,
      call.player.id);
  if (!rows.next()) return false;
  const std::string type = rows.text(0);
  const std::string currency = rows.text(1);
  if (type == "help_request") {
    const int help = call.tables.gameData["giftDescriptions"]["help"][currency].toInt();
    post(call, rows.integer(3), "help_response", currency, help);
  } else if (!payOut(call, currency, static_cast<int>(rows.integer(2)))) {
    return false;
  }
  call.database.change("UPDATE mail SET handled = 1 WHERE id = ?", id);
  return true;
}

}  // namespace

void welcome(const Call& call) {
  const std::int64_t player = call.player.id;
  if (call.database.select("SELECT 1 FROM mail WHERE player = ? AND sender IS NULL", player).next()) return;
  for (const auto& gift : call.tables.newPlayer["mail"].items())
    call.database.change("INSERT INTO mail (player, type, currency, amount, sent) VALUES (?, ?, ?, ?, ?)",
                         player, gift["type"].text(), gift["currency"].text(), gift["amount"].toInt(),
                         call.now);
}

bool wasSentToday(const Call& call, std::string_view type, std::int64_t receiver) {
  return call.database
      .select("SELECT 1 FROM mail WHERE sender = ? AND player = ? AND type = ? AND sent > ?", call.player.id,
              receiver, type, call.now - DAY)
      .next();
}

Value list(Call& call) {
  Value inbox = Value::map();
  auto rows = call.database.select(
      "SELECT mail.id, type, currency, amount, read, public_id, name FROM mail"
      " LEFT JOIN players ON players.id = sender LEFT JOIN networks ON networks.player = sender"
      " WHERE mail.player = ? AND handled = 0 ORDER BY mail.id",
      call.player.id);
  const bool hasNetwork = !Networks::nameOf(call, call.player.id).empty();
  while (rows.next()) {
    const bool fromPlayer = !rows.text(5).empty();
    const bool isKnownThere = hasNetwork && !rows.text(6).empty();
    const Value sender = isKnownThere ? Value(rows.text(6)) : Accounts::externalId(rows.text(5));
    // Guests have no names; the "t|" lets the game put its own word for them into the text.
    const Value values = Value::map({{"amount", rows.integer(3)},
                                     {"currency", rows.text(2)},
                                     {"friends_name", fromPlayer ? "t|GUEST" : "t|NAME_OF_GAME"}});
    inbox.set(std::to_string(rows.integer(0)),
              Value::map({{"id", rows.integer(0)},
                          {"type", rows.text(1)},
                          {"from", fromPlayer ? sender : "game"},
                          {"readed", rows.integer(4)},
                          {"actions", Value::map({{"currency", rows.text(2)}, {"amount", rows.integer(3)}})},
                          {"tokensValues", values}}));
  }
  return inbox;
}

Value send(Call& call) {
  const Value message = Json::parse(call.form.text("message"), nullptr, {.size = LONGEST_MESSAGE});
  const auto code = message["code"].text();
  const auto currency = message["actions"]["currency"].text();
  const Value& worth = call.tables.gameData["giftDescriptions"][code == "gift" ? "gift" : "help"][currency];
  if (!isKnown(call, code) || worth.isNone()) return refusal("message");

  Value sent = Value::map();
  for (const auto& name : call.form.list("to")) {
    const std::int64_t receiver = Accounts::find(call, name);
    const bool allowed = receiver != 0 && receiver != call.player.id && !wasSentToday(call, code, receiver);
    if (allowed) post(call, receiver, code, currency, worth.toInt());
    sent.set(name, allowed);
  }
  return sent;
}

Value open(Call& call) {
  const Form& form = call.form;
  Value opened = Value::map();
  for (const auto& id : form.list(form.has("message_ids") ? "message_ids" : "message_id"))
    opened.set(id, openOne(call, Text::leadingInt(id)));
  return opened;
}

Value drop(Call& call) {
  return call.database.change("UPDATE mail SET handled = 1 WHERE id = ? AND player = ?",
                              call.form.number("message_id"), call.player.id) > 0;
}

Value markAsRead(Call& call) {
  return call.database.change("UPDATE mail SET read = 1 WHERE id = ? AND player = ?",
                              call.form.number("message_id"), call.player.id) > 0;
}

}  // namespace ravelo::Mail
