#include "server/Promotions.h"

#include <string_view>

#include "server/Call.h"
#include "server/Database.h"
#include "server/Tables.h"

namespace ravelo::Promotions {
namespace {

Value note(const Call& call, std::string_view code, std::string_view change) {
  if (call.tables.gameData["promos"].has(code)) {
    call.database.change("INSERT INTO promotions (player, code) VALUES (?, ?) ON CONFLICT DO NOTHING",
                         call.player.id, code);
    call.database.change(change, call.now, call.player.id, code);
  }
  return describeHistory(call);
}

Value complete(const Call& call, std::string_view code) {
  return note(call, code,
              "UPDATE promotions SET completed = ?1, times_completed = times_completed + 1"
              " WHERE player = ?2 AND code = ?3");
}

bool isRunning(const Call& call, std::string_view code) {
  auto rows =
      call.database.select("SELECT shown FROM promotions WHERE player = ? AND code = ? AND shown > completed",
                           call.player.id, code);
  return rows.next() &&
         call.now - rows.integer(0) <= call.tables.gameData["promos"][code]["active_interval"].toInt();
}

}  // namespace

Value list(Call& call) {
  return call.tables.gameData["promos"];
}

// A limited offer that is shown again while its time runs down does not begin anew.
Value noteShown(Call& call) {
  if (isRunning(call, call.form.text("promoCode"))) return describeHistory(call);
  return note(call, call.form.text("promoCode"),
              "UPDATE promotions SET shown = ?1 WHERE player = ?2 AND code = ?3");
}

Value noteCompleted(Call& call) {
  return complete(call, call.form.text("promoCode"));
}

void completeOffers(const Call& call, const Value& product) {
  for (const auto& [code, promotion] : call.tables.gameData["promos"].entries())
    if (promotion.has("sells") && promotion["sells"] == product["group"] && isRunning(call, code))
      complete(call, code);
}

Value noteNeverAgain(Call& call) {
  return note(call, call.form.text("promoCode"),
              "UPDATE promotions SET never_again = ?1 > 0 WHERE player = ?2 AND code = ?3");
}

Value describeHistory(const Call& call) {
  Value history = Value::map();
  auto rows = call.database.select(
      "SELECT code, shown, completed, times_completed, never_again FROM promotions WHERE player = ?",
      call.player.id);
  while (rows.next())
    history.set(rows.text(0), Value::map({{"last_showed_date", rows.integer(1)},
                                          {"last_completed_date", rows.integer(2)},
                                          {"completeCount", rows.integer(3)},
                                          {"dontShowAgain", rows.integer(4)}}));
  return history;
}

}  // namespace ravelo::Promotions
