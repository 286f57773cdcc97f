#include "server/Inventory.h"

#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Tables.h"

namespace ravelo::Inventory {

Value describe(const Call& call) {
  Value items = Value::list();
  auto rows = call.database.select("SELECT id, code, amount, expires FROM items WHERE player = ? ORDER BY id",
                                   call.player.id);
  while (rows.next()) {
    const std::string code = rows.text(1);
    Value item = Value::map({{"id", rows.integer(0)}, {"subcode", code}, {"enabled", true}});
    if (code == UNLIMITED_LIVES) {
      // The game counts a pass down by itself and forgets none that it was told of: an old one stays away.
      if (rows.integer(3) <= call.now) continue;
      item.set("code", UNLIMITED_LIVES);
      item.set("dateExpired", rows.integer(3));
    } else {
      const Value booster = call.tables.booster(code);
      item.set("code", "powerup");
      item.set("type", booster["type"]);
      item.set("allowed_from_level", booster["allowed_from_level"]);
    }
    item.set("amount", rows.integer(2));
    items.push(item);
  }
  return items;
}

bool hasUnlimitedLives(const Call& call) {
  return call.database
      .select("SELECT 1 FROM items WHERE player = ? AND code = ? AND expires > ?", call.player.id,
              UNLIMITED_LIVES, call.now)
      .next();
}

void give(const Call& call, std::string_view code, int amount) {
  if (code == UNLIMITED_LIVES) {
    call.database.change(
        "INSERT INTO items (player, code, amount, expires) VALUES (?1, ?2, 1, ?3 + ?4)"
        " ON CONFLICT (player, code) DO UPDATE SET expires = max(expires, ?3) + ?4",
        call.player.id, code, call.now, amount * 3600);
  } else if (call.tables.booster(code).isMap()) {
    call.database.change(
        "INSERT INTO items (player, code, amount) VALUES (?1, ?2, ?3)"
        " ON CONFLICT (player, code) DO UPDATE SET amount = amount + ?3",
        call.player.id, code, amount);
  }
}

void unlock(const Call& call, int level) {
  for (const auto& powerUp : call.tables.gameData["powerUps"].items()) {
    const int gift = powerUp["free"].toInt();
    if (gift > 0 && powerUp["allowed_from_level"].toInt() == level) give(call, powerUp["code"].text(), gift);
  }
}

Value useBooster(Call& call) {
  const int used = call.database.change(
      "UPDATE items SET amount = amount - 1 WHERE player = ? AND code = ? AND amount > 0", call.player.id,
      call.form.text("booster_id"));
  return used ? Accounts::answer(call) : Accounts::refuse(call, "no such booster");
}

}  // namespace ravelo::Inventory
