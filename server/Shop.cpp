#include "server/Shop.h"

#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Inventory.h"
#include "server/Promotions.h"
#include "server/Tables.h"

namespace ravelo::Shop {
namespace {

constexpr std::int64_t ACTIVE_PAYER_TIME = 30 * DAY;

struct Cohort {
  double above;  // US dollars
  const char* name;
};
constexpr Cohort COHORTS[] = {
    {20, "payer_30"}, {10, "payer_20"}, {5, "payer_10"}, {2, "payer_5"}, {0, "payer_2"}};

int amountOf(const Value& content) {
  return (content.isMap() ? content["amount"] : content).toInt();
}

void deliver(Call& call, const Value& product) {
  for (const auto& [kind, content] : product["data"].entries()) {
    if (kind == "coins") call.player.coins += amountOf(content);
    if (kind == "life") call.player.gainLives(amountOf(content), call.tables.maxLives());
    if (kind != "boosters") continue;
    for (const auto& [code, amount] : content.entries())
      Inventory::give(call, code, amountOf(amount));
  }
}

// On any of his devices.
bool isPlaying(const Call& call) {
  return call.database.select("SELECT 1 FROM results WHERE player = ? AND begun > 0", call.player.id).next();
}

// "" if nothing speaks against it.
std::string_view obstacle(const Call& call, const Value& product) {
  const Player& player = call.player;
  if (product["priceCoins"].toInt() <= 0) return "no such product";
  if (player.coins < product["priceCoins"].toInt()) return "too few coins";
  if (product["type"].text() == "life" && player.lives >= call.tables.maxLives()) return "lives are full";
  if (product["group"].text().starts_with("prefail_pack") && !isPlaying(call))
    return "no level to go on with";
  for (const auto& [code, amount] : product["data"]["boosters"].entries())
    if (call.tables.booster(code)["allowed_from_level"].toInt() > player.level) return "not unlocked yet";
  return {};
}

Value failedPayment(int code) {
  return Value::map({{"status", "2"}, {"error_code", code}});
}

}  // namespace

Payer payer(const Call& call) {
  auto rows = call.database.select(
      "SELECT paid, dollars FROM payments WHERE player = ? ORDER BY paid DESC, id DESC LIMIT 1",
      call.player.id);
  if (!rows.next()) return {};
  Payer payer;
  payer.lastPayment = rows.integer(0);
  payer.status = call.now - payer.lastPayment < ACTIVE_PAYER_TIME ? "active_payer" : "not_active_payer";
  for (const auto& [above, name] : COHORTS) {
    if (rows.real(1) > above) {
      payer.cohort = name;
      break;
    }
  }
  return payer;
}

Value buyForCoins(Call& call) {
  const Value product = call.tables.product(call.form.text("product_code"));
  const auto reason = obstacle(call, product);
  if (!reason.empty()) return Accounts::refuse(call, reason);
  call.player.coins -= product["priceCoins"].toInt();
  deliver(call, product);
  return Accounts::answer(call);
}

Value payNothing(Call& call) {
  if (call.tables.gameConfig["MODE"].text() == "PRODUCTION") return failedPayment(1);
  const Value product = call.tables.products[call.form.text("product_id")];
  if (!(product["price"].toNumber() > 0)) return failedPayment(2);
  deliver(call, product);
  call.database.change("INSERT INTO payments (player, product, dollars, paid) VALUES (?, ?, ?, ?)",
                       call.player.id, product["id"].toInt(), product["tier"]["USD"].toNumber(), call.now);
  Promotions::completeOffers(call, product);
  return Value::map({{"status", "1"}});
}

Value refuseReceipt(Call&) {
  return Value::map({{"error", "this server checks no receipts"}});
}

Value findPayment(Call& call) {
  const bool arrived = call.database
                           .select("SELECT 1 FROM payments WHERE player = ? AND product = ? AND paid > ?",
                                   call.player.id, call.form.number("productId"), call.now - DAY)
                           .next();
  return arrived ? Value::map({{"status", "1"}}) : refusal("no payment");
}

Value sendCatalogue(Call& call) {
  return Value::map({{"depositsList", call.tables.products}});
}

}  // namespace ravelo::Shop
