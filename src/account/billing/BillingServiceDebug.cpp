/*
 * Replaces a real payment with a yes-or-no question and reports a yes to the debug billing
 * address. requestBuy asks, and pay sends the order and sorts the answer into done or failed. An
 * order that got no answer stays in _unconfirmed under its product's id, so that the next request
 * for that product repeats it with the same mark.
 */
#include "account/billing/BillingServiceDebug.h"

#include <string>

#include "account/billing/BillingProcessor.h"
#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"

namespace ravelo {

namespace {

constexpr int REFUSED_STATUS = 2;

std::string address() {
  return Settings::PROTO() + Settings::getSetting("BILLING_SERVER").toText() +
         Settings::getSetting("HTTP_SERVER_PATH").toText() + "billing_debug.php";
}

// "" if the server has taken the payment.
std::string problemOf(const Value& answer) {
  if (!answer.isMap() || !answer.contains("status")) return "Неизвестный ответ от сервера";
  const int code = answer["error_code"].toInt();
  // A refusal needs both signs: status 2 with error_code 7 gives a message, while status 2 with
  // error_code 0 counts as taken.
  if (answer["status"].toInt() != REFUSED_STATUS || code == 0) return {};
  return "Сервер сообщает об ошибке:\n" + std::to_string(code);
}

}  // namespace

void BillingServiceDebug::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  // The player has said yes to this order before, so no question comes up. extract removes the
  // mark, and pay stores it again if this answer is missing too.
  if (const auto order = _unconfirmed.extract(product->id)) return pay(product, quantity, order.mapped());
  Framework::dispatchEventWith(FwEventType::MAIN_APP_HIDE_PRELOADER, Value::map({{"action", "BILLING"}}));
  Message::showMessageYesNo(
      "test_payment", "test_payment_title", "", "", alive([this, product, quantity] {
        Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER,
                                     Value::map({{"action", "BILLING"}}));
        pay(product, quantity, Http::newMark());
      }),
      [product, quantity] {
        BillingProcessor::requestBuyDismissed({product, quantity, Value::map({{"dismissed", true}})});
      });
}

void BillingServiceDebug::pay(const std::shared_ptr<Product>& product, int quantity,
                              const std::string& order) {
  const auto onAnswer = alive([this, product, quantity, order](Value answer) {
    const auto problem = problemOf(answer);
    if (problem.empty()) return BillingProcessor::requestBuyDone({product, quantity, answer});
    const auto money = answer.isMissing() ? PurchaseResult::Money::UNCONFIRMED : PurchaseResult::Money::KEPT;
    if (answer.isMissing()) _unconfirmed[product->id] = order;
    // Whatever isn't a map, a missing answer included, gives way to an empty one that can hold the
    // message. So money has to be decided before this.
    if (!answer.isMap()) answer = Value::map();
    answer.set("message", problem);
    BillingProcessor::requestBuyFailed({product, quantity, answer, money});
  });
  confirm(address(), Value::map({{"ak", Framework::user().AuthKey()}, {"product_id", product->id}}), onAnswer,
          {.mark = order, .tries = TRIES});
}

}  // namespace ravelo
