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
#include "engine/transport/Http.h"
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
    if (receipt) return deliver({*receipt, product, quantity});
    Debug::log("Not paid: " + message);
    BillingProcessor::requestBuyFailed({product, quantity, message});
    deliverEarlierOrders();  // it may have been paid before, and then the store doesn't sell it again
  };
  _store->pay(product->code, Framework::user().ExternalID(), alive(onPaid));
}

void BillingServiceAndroid::deliverEarlierOrders() {
  _store->findUnconsumed(alive([this](const std::vector<Store::Receipt>& receipts) {
    for (const auto& receipt : receipts)
      deliver({receipt, DepositsList::getProductByCode(receipt.productId), 1, false});
  }));
}

void BillingServiceAndroid::deliver(const Order& order) {
  if (!_orders.insert(order.receipt.orderId).second) return;  // stores may tell a thing twice
  const auto& [orderId, productId, token, signature] = order.receipt;
  const auto purchases =
      Value::list({Value::map({{"signature", signature}, {"orderId", orderId}, {"itemId", productId}})});
  const auto fields = Value::map({{"ak", Framework::user().AuthKey()},
                                  {"purchases", JsonUtil::encode(purchases)},
                                  {"user_currency", Framework::user().CurrencyCode()}});
  const auto onAnswer = alive([this, order](const Value& answer) { onCredited(order, answer); });
  const auto onError = alive([this, order](const Value& error) { fail(order, error); });
  // The store's own screen has sent the game to the background.
  Run::device().callWhenActive([fields, onAnswer, onError] {
    Http::SyncRequest(Urls::BILLING_URL(), fields, onAnswer, {}, onError, onError);
  });
}

// The server may tell of other orders, too. Only what it has credited is used up: the store pays back the
// rest.
void BillingServiceAndroid::onCredited(const Order& order, const Value& answer) {
  const auto text = answer.toText();
  const Value entries = text.starts_with('{') ? JsonUtil::parse(text) : Value();
  if (!entries.isMap() || entries.size() == 0) return fail(order, answer);
  if (entries.contains("error")) return fail(order, entries["error"]);

  bool isCredited = false;
  for (const auto& [key, entry] : entries.entries()) {
    const auto product = DepositsList::getProductByCode(entry["productId"].toText());
    const PurchaseResult result{product ? product : order.product,
                                entry.contains("quantity") ? entry["quantity"].toInt() : 1, answer};
    if (entry["error"]["error"].toText() == CREDITED_BEFORE) {
      isCredited = true;
    } else if (entry.contains("error")) {
      if (order.isAwaited) BillingProcessor::requestBuyFailed(result);
    } else if (entry.contains("completed")) {
      isCredited = true;
      BillingProcessor::requestBuyDone(result);
    }
  }
  if (order.isAwaited) BillingProcessor::release();
  if (isCredited)
    consume(order);
  else
    _orders.erase(order.receipt.orderId);
}

void BillingServiceAndroid::consume(const Order& order) {
  _store->consume(order.receipt.token, [id = order.receipt.orderId](bool hasWorked) {
    Debug::log(hasWorked ? "Order used up: " + id : "The store has not used up " + id);
  });
}

// It stays in the store, and is tried again at the next start.
void BillingServiceAndroid::fail(const Order& order, const Value& response) {
  _orders.erase(order.receipt.orderId);
  if (order.isAwaited) BillingProcessor::requestBuyFailed({order.product, order.quantity, response});
}

}  // namespace ravelo
