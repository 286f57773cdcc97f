#include "account/billing/BillingServiceFB.h"

#include <algorithm>
#include <string>

#include "account/billing/BillingProcessor.h"
#include "account/page/FacebookJS.h"
#include "account/products/Product.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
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

}  // namespace

void BillingServiceFB::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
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
  if (const auto paid = _unconfirmed.extract(product->code)) return credit(paid.mapped());
  auto call = Value::map({{"method", "pay"}});
  for (const auto& [name, value] : parameters.entries())
    call.set(name, value);
  FacebookJS::getInstance().request(
      "ui", call, alive([this, product, quantity](const Value& asked, const Value& answer) {
        const bool isCard = asked["action"].text() == "redeem" && answer.has("quantity");
        onAnswer({product, isCard ? answer["quantity"].toInt() : quantity, answer});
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
                                        answer.contains("status")
                                            ? BillingProcessor::requestBuyDone(result)
                                            : BillingProcessor::requestBuyFailed(result);
                                      });
                                    }));
}

void BillingServiceFB::onAnswer(const PurchaseResult& result) {
  if (result.response.has("error_code")) return onError(result);
  if (result.response["status"].toText() == "completed") return credit(result);
  BillingProcessor::release();  // it may be paid later
}

void BillingServiceFB::onError(const PurchaseResult& result) {
  const int code = result.response["error_code"].toInt();
  const auto number = std::to_string(code), message = result.response["error_message"].toText();
  Exception("social",
            "SocialNetworkFB::requestBuyHandler - Facebook buy error.\nFacebook Error Code: " + number + "." +
                (message.empty() ? "" : "\nFacebook Error Message: " + message + "."));
  if (code == CANCELLED) return BillingProcessor::requestBuyDismissed(result);
  Debug::error(std::string(meaningOf(code)) + "\n error_code: " + number + "\n error_message: " + message);
  BillingProcessor::requestBuyFailed(result);
}

void BillingServiceFB::credit(const PurchaseResult& paid) {
  const auto onAnswer = alive([this, paid](const Value& answer) {
    if (answer.contains("status") || answer["error"].toInt() == CREDITED_BEFORE)
      return BillingProcessor::requestBuyDone({paid.product, paid.quantity, answer});
    _unconfirmed[paid.product->code] = paid;
    BillingProcessor::requestBuyFailed({paid.product, paid.quantity, answer, true});
  });
  confirm(Urls::BILLING_URL(), paid.response, onAnswer);
}

}  // namespace ravelo
