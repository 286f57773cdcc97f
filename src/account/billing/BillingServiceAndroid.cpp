#include "account/billing/BillingServiceAndroid.h"

#include <algorithm>
#include <cctype>

#include "account/billing/BillingProcessor.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/shop/DepositsList.h"
#include "base/JsonUtil.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/setup/Urls.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::string_view CREDITED_BEFORE = "0020";

bool isSeparator(char sign) {
  return sign == '.' || sign == ',';
}

}  // namespace

// Prices.

void BillingServiceAndroid::init() {
  _store->open(DepositsList::codesForMoney(),
               alive([this](const auto& items, const std::string& message) { onOpened(items, message); }));
}

void BillingServiceAndroid::onOpened(const std::vector<Store::Item>& items, const std::string& message) {
  if (items.empty()) {
    Debug::error("The store sells nothing: no connection, or wrong products? " + message);
    return Framework::dispatchEventWith(FwEventType::BILLING_MOBILE_PRODUCTS_FAILED);
  }
  std::string currency;
  for (const auto& item : items) {
    const auto product = DepositsList::getProductByCode(item.id);
    if (!product) continue;
    currency = item.currency;
    product->setCurrency(currency);
    if (const double price = readPrice(item.price); price > 0) {
      product->setPrice(price);
      product->setPriceString(item.price + " " + currency);
    } else {
      Debug::error("Billings problem with parse price :" + item.id + " - " + item.price);
    }
  }
  auto missing = DepositsList::codesForMoney();
  std::erase_if(missing, [&](const std::string& code) {
    return std::ranges::find(items, code, &Store::Item::id) != items.end();
  });
  if (!missing.empty()) Debug::warn("Invalid products: " + Text::join(missing, ","));
  if (!currency.empty()) Framework::user().CurrencyCode = currency;
  update();
  deliverEarlierOrders();
}

// The last separator is the decimal one, unless three digits follow it.
double BillingServiceAndroid::readPrice(std::string_view text) {
  std::string digits;
  std::size_t decimals = 0;  // behind the last separator
  bool hasSeparator = false;
  for (std::size_t place = 0; place < text.size(); ++place) {
    const bool isDigit = std::isdigit(static_cast<unsigned char>(text[place]));
    if (isDigit) {
      digits += text[place];
      ++decimals;
    } else if (isSeparator(text[place]) && !digits.empty()) {
      hasSeparator = place + 1 < text.size() && std::isdigit(static_cast<unsigned char>(text[place + 1]));
      if (hasSeparator) decimals = 0;
    }
  }
  if (digits.empty()) return 0;
  if (hasSeparator && decimals != 3) digits.insert(digits.size() - decimals, ".");
  return Value(digits).toNumber();
}

// Orders.

void BillingServiceAndroid::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  const auto onPaid = [this, product, quantity](const std::optional<Store::Receipt>& receipt,
                                                const std::string& message) {
    if (receipt) return deliver({*receipt, product, quantity, true, true});
    Debug::log("Not paid: " + message);
    deliverEarlierOrders({product, quantity, message});
  };
  _store->pay(product->code, Framework::user().ExternalID(), alive(onPaid));
}

// What was paid before is not sold again until the player has it. So whoever wanted to pay for the same may
// be waiting for one of these.
void BillingServiceAndroid::deliverEarlierOrders(const PurchaseResult& awaited) {
  _store->findUnconsumed(alive([this, awaited](const std::vector<Store::Receipt>& receipts) {
    bool isFound = !awaited.product;
    for (const auto& receipt : receipts) {
      const bool isAwaited =
          !isFound && receipt.productId == awaited.product->code && !_orders.contains(receipt.token);
      isFound |= isAwaited;
      deliver({receipt, DepositsList::getProductByCode(receipt.productId), 1, isAwaited});
    }
    if (!isFound) BillingProcessor::requestBuyFailed(awaited);
  }));
}

void BillingServiceAndroid::deliver(const Order& order) {
  const auto [known, isUnknown] = _orders.emplace(order.receipt.token, false);
  if (!isUnknown) {  // stores may tell a thing twice, or forget that it was used up
    if (known->second) consume(order);
    return;
  }
  const auto& [orderId, productId, token, signature] = order.receipt;
  const auto purchases =
      Value::list({Value::map({{"signature", signature}, {"orderId", orderId}, {"itemId", productId}})});
  const auto fields = Value::map({{"ak", Framework::user().AuthKey()},
                                  {"purchases", JsonUtil::encode(purchases)},
                                  {"user_currency", Framework::user().CurrencyCode()}});
  const auto whenDone = alive([this, order](const Value& answer) { onAnswer(order, answer); });
  const HttpOptions options{.tries = order.isAwaited ? TRIES : 1};
  // The store's own screen has sent the game to the background.
  Run::device().callWhenActive([=] { confirm(Urls::BILLING_URL(), fields, whenDone, options); });
}

// The server may tell of other orders, too. Only what it has credited is used up: the store pays back the
// rest.
void BillingServiceAndroid::onAnswer(const Order& order, const Value& answer) {
  if (!answer.isMap() || answer.size() == 0 || answer.contains("error")) return fail(order, answer);
  Value own;
  bool isTold = false;
  for (const auto& [key, entry] : answer.entries()) {
    const auto code = entry["productId"].toText();
    const auto product = DepositsList::getProductByCode(code);
    if (code == order.receipt.productId || (!product && answer.size() == 1)) own = entry;
    if (entry.contains("error") || !entry.contains("completed")) continue;
    isTold = true;
    BillingProcessor::requestBuyDone({product ? product : order.product,
                                      entry.contains("quantity") ? entry["quantity"].toInt() : 1, answer});
  }
  const bool wasCredited = own["error"]["error"].toText() == CREDITED_BEFORE;
  if (own.contains("error") && !wasCredited) return fail(order, answer);
  if (wasCredited && order.isAwaited && !isTold) tellOfEarlierCredit(order, answer);
  if (order.isAwaited) BillingProcessor::release();
  if (!wasCredited && !own.contains("completed")) {
    _orders.erase(order.receipt.token);
    return;
  }
  _orders[order.receipt.token] = true;
  consume(order);
}

// What was paid just now can only be known from an answer that got lost. What was paid long ago the player
// has, and wants it once more.
void BillingServiceAndroid::tellOfEarlierCredit(const Order& order, const Value& answer) {
  const PurchaseResult result{order.product, order.quantity, answer};
  order.isNew ? BillingProcessor::requestBuyDone(result) : BillingProcessor::requestBuyFailed(result);
}

void BillingServiceAndroid::consume(const Order& order) {
  _store->consume(order.receipt.token, [id = order.receipt.orderId](bool hasWorked) {
    Debug::log(hasWorked ? "Order used up: " + id : "The store has not used up " + id);
  });
}

// It stays in the store, and is tried again at the next start, or when the player wants the same again.
void BillingServiceAndroid::fail(const Order& order, const Value& response) {
  _orders.erase(order.receipt.token);
  if (order.isAwaited) BillingProcessor::requestBuyFailed({order.product, order.quantity, response, true});
}

}  // namespace ravelo
