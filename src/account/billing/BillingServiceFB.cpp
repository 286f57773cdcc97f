/*
 * Sells through Facebook's payment window and has the billing server credit what was paid.
 * Purchases and gift cards go through pay, and onAnswer passes a completed one to credit and an
 * error to onError. credit stores the payment on the device before it asks the server, and
 * onCredited removes it once the server has given a verdict. Until then deliverEarlierOrders, or a
 * new request for the same product, sends it again. Promotions take a path of their own and store
 * nothing here.
 */
#include "account/billing/BillingServiceFB.h"

#include <algorithm>
#include <string>
#include <vector>

#include "account/billing/BillingProcessor.h"
#include "account/billing/DepositsList.h"
#include "account/page/FacebookJS.h"
#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/storage/SharedObjectManager.h"
#include "engine/transport/Exception.h"

namespace ravelo {

namespace {

constexpr int CANCELLED = 1383010, NO_RESPONSE = 1383008;
constexpr int KNOWN[] = {1383001, 1383005, 1383006, 1383011, 1383013, 1383014};
constexpr int SERVER[] = {1383002, 1383003, 1383004, 1383009, 1383015, 1383040, 1383041, 1383042,
                          1383044, 1383045, 1383046, 1383047, 1383048, 1383049, 1383050, 1383051};
constexpr int DAILY_LIMIT[] = {1383017, 1383018};

// What the billing server says of a payment that it knows already.
constexpr int CREDITED_BEFORE = 106;

// Text for the log that onError writes; a code in none of the groups gets the general one at the
// end.
std::string_view meaningOf(int code) {
  const auto isIn = [code](const auto& codes) { return std::ranges::find(codes, code) != std::end(codes); };
  if (isIn(KNOWN)) return "Facebook error";
  if (isIn(SERVER)) return "Server error";
  if (isIn(DAILY_LIMIT)) return "Daily purchase limit";
  if (code == NO_RESPONSE) return "AppNoResponse App is not responding; perhaps a server timeout issue.";
  return "BillingServiceFB Error";
}

// By its address the network knows what is sold.
std::string linkOf(const Product& product) {
  return "http://" + Settings::getSetting("HTTP_SERVER").toText() +
         Settings::getSetting("HTTP_SERVER_PATH").toText() +
         "billing_item_fb.php?product_id=" + std::to_string(product.id);
}
// Reverses linkOf by comparing links. It finds what the catalogue sells for money now, under the
// server settings of now; for other links the result is null, and callers have to expect that.
std::shared_ptr<Product> productAt(const Value& link) {
  for (const auto& code : DepositsList::codesForMoney())
    if (const auto product = DepositsList::getProductByCode(code); linkOf(*product) == link.text())
      return product;
  return nullptr;
}

// What was paid, as this device keeps it. Of each player and server: {player, server, product, quantity,
// payment}, the last as the network has told of it.
constexpr const char* PAYMENTS = "payments";

// A device that has stored nothing yet gives an empty list. The caller works on a clone, so keep
// can add to it before it stores the result.
Value keptPayments() {
  return SharedObjectManager::hasData(PAYMENTS) ? SharedObjectManager::getData(PAYMENTS).clone()
                                                : Value::list();
}
void forget(const Value& payment) {
  const auto all = keptPayments();
  auto others = Value::list();
  for (const auto& kept : all.items())
    if (kept["payment"] != payment) others.push(kept);
  SharedObjectManager::setData(PAYMENTS, others);
}
void keep(const PurchaseResult& paid) {
  // credit also comes here with payments that are stored already. Without this step each new
  // attempt would add the same payment once more.
  forget(paid.response);
  auto all = keptPayments();
  all.push(Value::map({{"player", Framework::user().ExternalID()},
                       {"server", Urls::BILLING_URL()},
                       {"product", paid.product ? paid.product->code : ""},
                       {"quantity", paid.quantity},
                       {"payment", paid.response.clone()}}));
  SharedObjectManager::setData(PAYMENTS, all);
}

// Those of whoever plays now.
std::vector<PurchaseResult> ownPayments() {
  // Entries of another player or another billing server are skipped but stay stored, so they turn
  // up again when that player and server are back.
  const auto all = keptPayments();
  std::vector<PurchaseResult> own;
  for (const auto& kept : all.items())
    if (kept["player"].text() == Framework::user().ExternalID() &&
        kept["server"].text() == Urls::BILLING_URL())
      own.push_back({DepositsList::getProductByCode(kept["product"].text()), kept["quantity"].toInt(),
                     kept["payment"]});
  return own;
}

}  // namespace

void BillingServiceFB::init() {
  FacebookJS::getInstance().setLateReply(
      alive([this](const Value& asked, const Value& answer) { onLateAnswer(asked, answer); }));
  update();
  deliverEarlierOrders();
}

void BillingServiceFB::deliverEarlierOrders() {
  // The loop runs over a separate vector, so credit may rewrite the stored list meanwhile.
  for (const auto& paid : ownPayments())
    credit(paid, false);
}

void BillingServiceFB::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  // The network is told no quantity here, unlike in requestBuyMobile; onLateAnswer has to allow
  // for that.
  pay(product, quantity, Value::map({{"action", "purchaseitem"}, {"product", linkOf(*product)}}));
}

void BillingServiceFB::requestBuyMobile(const std::string& pricePoint,
                                        const std::shared_ptr<Product>& product, int quantity) {
  pay(product, quantity,
      Value::map({{"action", "purchaseitem"},
                  {"product", linkOf(*product)},
                  {"quantity", quantity},
                  {"pricepoint_id", pricePoint}}));
}

// The card says how much it is worth.
void BillingServiceFB::requestRedeemGiftCard(const std::shared_ptr<Product>& product, int quantity) {
  pay(product, quantity, Value::map({{"action", "redeem"}}));
}

void BillingServiceFB::pay(const std::shared_ptr<Product>& product, int quantity, const Value& parameters) {
  // A payment for this product that still waits for its credit is taken up instead of opening the
  // window, so the player isn't charged a second time.
  for (const auto& paid : ownPayments())
    if (paid.product == product) return credit(paid, true);
  auto call = Value::map({{"method", "pay"}});
  for (const auto& [name, value] : parameters.entries())
    call.set(name, value);
  FacebookJS::getInstance().request(
      "ui", call, alive([this, product, quantity](const Value& asked, const Value& answer) {
        // For a card the answer's quantity replaces the requested one: asked with 1 and answered
        // with 5, the result carries 5.
        const bool isCard = asked["action"].text() == "redeem" && answer.has("quantity");
        const auto sold = productAt(asked["product"]);  // another one, if the page answers an earlier game
        onAnswer({sold ? sold : product, isCard ? answer["quantity"].toInt() : quantity, answer});
      }));
}

// Whatever the network's window says, the game server knows whether it was paid.
void BillingServiceFB::requestPromo(const std::shared_ptr<Product>& product, int quantity) {
  const auto parameters = Value::map({{"method", "fbpromotion"},
                                      {"display", "popup"},
                                      {"quantity", quantity},
                                      {"product", linkOf(*product)}});
  FacebookJS::getInstance().request("ui", parameters, alive([=](const Value&, const Value&) {
                                      BillingProcessor::checkDeposit(*product, [=](const Value& answer) {
                                        const PurchaseResult result{product, quantity, answer};
                                        // It is enough that a status is there; its value isn't
                                        // looked at.
                                        answer.contains("status")
                                            ? BillingProcessor::requestBuyDone(result)
                                            : BillingProcessor::requestBuyFailed(result);
                                      });
                                    }));
}

void BillingServiceFB::onAnswer(const PurchaseResult& result) {
  // An error code counts before any status. A status other than the two below, or none, reports
  // neither success nor failure.
  if (result.response.has("error_code")) return onError(result);
  const auto status = result.response["status"].toText();
  if (status == "completed") return credit(result, true);
  status == "initiated" ? BillingProcessor::requestBuyPending(result) : BillingProcessor::release();
}

void BillingServiceFB::onError(const PurchaseResult& result) {
  const int code = result.response["error_code"].toInt();
  const auto number = std::to_string(code), message = result.response["error_message"].toText();
  // The exception is constructed but not thrown, so the method goes on. Cancelled purchases pass
  // here too, as they are singled out only afterwards.
  Exception("social",
            "SocialNetworkFB::requestBuyHandler - Facebook buy error.\nFacebook Error Code: " + number + "." +
                (message.empty() ? "" : "\nFacebook Error Message: " + message + "."));
  if (code == CANCELLED) return BillingProcessor::requestBuyDismissed(result);
  Debug::error(std::string(meaningOf(code)) + "\n error_code: " + number + "\n error_message: " + message);
  BillingProcessor::requestBuyFailed(result);
}

// The player has waited for it in an earlier game, or has heard of it already. The billing server knows.
void BillingServiceFB::onLateAnswer(const Value& asked, const Value& answer) {
  if (asked["method"].text() != "pay" || answer["status"].text() != "completed") return;
  // A request from requestBuy carries no quantity, so at least 1 is assumed. The product may be
  // null here.
  credit({productAt(asked["product"]), std::max(asked["quantity"].toInt(), 1), answer}, false);
}

void BillingServiceFB::credit(const PurchaseResult& paid, bool isAwaited) {
  // One request runs for each payment, keyed by its JSON text. Suppose deliverEarlierOrders has
  // sent it with false and the player then asks for the same product: emplace changes nothing, the
  // next line turns false into true, and the answer under way is reported to the player.
  const auto [order, isNew] = _isAwaited.emplace(Json::write(paid.response), isAwaited);
  order->second |= isAwaited;
  if (!isNew) return;  // the billing server is being asked
  // This has to come before the server is asked. If the game ends before the answer, the payment
  // is found on the device at the next start.
  keep(paid);
  // With nobody waiting one try will do, because onCredited arranges another round when no answer
  // comes.
  const HttpOptions options{.tries = isAwaited ? TRIES : 1};
  confirm(Urls::BILLING_URL(), paid.response.clone(),
          alive([this, paid](const Value& answer) { onCredited(paid, answer); }), options);
}

// The player is thanked once for each payment, also if the first answer got lost.
void BillingServiceFB::onCredited(const PurchaseResult& paid, const Value& answer) {
  // Taking the entry out lets a later credit of this payment start a new request. The flag comes
  // from the map because the player may have begun to wait since the request was sent.
  const auto payment = _isAwaited.extract(Json::write(paid.response));
  const bool isAwaited = payment.mapped();
  const auto fail = [&](PurchaseResult::Money money) {
    BillingProcessor::requestBuyFailed({paid.product, paid.quantity, answer, money});
  };
  // With neither key there is no verdict, so the payment stays stored for the next round. A
  // waiting player hears that it is unconfirmed, not that it was refused.
  if (!answer.contains("status") && !answer.contains("error")) {
    tryAgainLater();
    if (isAwaited) fail(PurchaseResult::Money::UNCONFIRMED);
    return;
  }
  forget(paid.response);
  const bool wasCredited = answer["error"].toInt() == CREDITED_BEFORE;
  // Example: the server credits a payment, but its answer gets lost. The next try brings 106, and
  // as the player waits and the payment isn't in _thanked, this still counts as done. If 106 comes
  // again after that, it brings no second thanks.
  if (answer.contains("status") || (wasCredited && isAwaited && !_thanked.contains(payment.key()))) {
    _thanked.insert(payment.key());
    return BillingProcessor::requestBuyDone({paid.product, paid.quantity, answer});
  }
  // Any other error is final: the payment is no longer stored, and the failure is reported even if
  // nobody waits.
  if (!wasCredited) return fail(PurchaseResult::Money::REJECTED);
  // What is left was credited before, and either nobody waits for it or the thanks have been
  // given.
  CommonVariables::MainApp().glanceAtUserData();
  if (isAwaited) BillingProcessor::release();
}

}  // namespace ravelo
