#include "account/billing/BillingServiceAndroid.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <iterator>
#include <optional>
#include <utility>

#include "account/billing/BillingProcessor.h"
#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/server/SetupLoader.h"
#include "base/JsonUtil.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/setup/Urls.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::string_view CREDITED_BEFORE = "0020";
constexpr int PATIENCE = 3000;  // milliseconds

// Languages that write 1.234,50 as a rule, and countries that don't.
constexpr std::string_view WITH_COMMA[] = {"az", "be", "bg", "bs", "ca", "cs", "da", "de", "el", "es", "et",
                                           "eu", "fi", "fr", "gl", "hr", "hu", "hy", "id", "is", "it", "ka",
                                           "kk", "ky", "lt", "lv", "mk", "nb", "nl", "nn", "no", "pl", "pt",
                                           "ro", "ru", "sk", "sl", "sq", "sr", "sv", "tr", "uk", "uz", "vi"};
constexpr std::string_view WITH_POINT[] = {"de-CH", "de-LI", "es-DO", "es-GT", "es-HN", "es-MX", "es-NI",
                                           "es-PA", "es-PE", "es-PR", "es-SV", "es-US", "it-CH"};

char decimalSignOf(std::string_view language) {
  const bool hasComma = std::ranges::count(WITH_COMMA, language.substr(0, language.find('-'))) > 0 &&
                        std::ranges::count(WITH_POINT, language) == 0;
  return hasComma ? ',' : '.';
}

// Prices in Arabic, Persian, Hindi or Bengali with the digits and signs that all others use.
std::string withLatinDigits(std::string_view text) {
  constexpr char32_t ZEROS[] = {0x660, 0x6F0, 0x966, 0x9E6};
  constexpr char32_t DECIMAL_SIGN = 0x66B, GROUP_SIGN = 0x66C;
  std::string latin;
  for (const char32_t sign : Text::characters(text)) {
    const auto* zero = std::ranges::find_if(ZEROS, [=](char32_t first) { return sign - first < 10; });
    if (zero != std::end(ZEROS))
      latin += static_cast<char>('0' + (sign - *zero));
    else if (sign == DECIMAL_SIGN || sign == GROUP_SIGN)
      latin += sign == DECIMAL_SIGN ? '.' : ',';
    else
      Text::append(latin, sign);
  }
  return latin;
}

bool isDigit(char sign) {
  return std::isdigit(static_cast<unsigned char>(sign));
}
bool isPartOfNumber(char sign) {
  return isDigit(sign) || sign == '.' || sign == ',';
}

// "1,234.50" with "." as the decimal sign; none if groups or decimals would be wrong then.
std::optional<double> readNumber(std::string_view text, char decimalSign) {
  const auto parts = Text::split(text, std::string_view(&decimalSign, 1));
  if (text.empty() || parts.size() > 2) return {};
  const auto groups = Text::split(parts.front(), decimalSign == '.' ? "," : ".");
  if (groups.size() > 1) {
    if (groups.front().size() > 3 || groups.front().starts_with('0') || groups.back().size() != 3) return {};
    for (const auto group : groups)
      if (group.empty() || group.size() > 3) return {};
  }
  std::string digits = Text::join(groups, "");
  if (parts.size() > 1) digits.append(".").append(parts.back());
  const double number = Value(digits).toNumber();
  return std::isfinite(number) ? std::optional(number) : std::nullopt;
}

}  // namespace

// Prices.

void BillingServiceAndroid::init() {
  open([this] {
    update();  // without the store, built-in prices do
    if (_isOpen) deliverEarlierOrders();
  });
}

void BillingServiceAndroid::open(std::function<void()> whenDone) {
  const auto onOpened = [this, whenDone = std::move(whenDone)](const std::vector<Store::Item>& items,
                                                               const std::string& message) {
    _isOpen = !items.empty();
    if (_isOpen) {
      takePrices(items);
    } else {
      Debug::error("The store sells nothing: no connection, or wrong products? " + message);
      Framework::dispatchEventWith(FwEventType::BILLING_MOBILE_PRODUCTS_FAILED);
    }
    whenDone();
  };
  Debug::log("Service ready. Loading items details...");
  _store->open(DepositsList::codesForMoney(), alive(onOpened));
}

void BillingServiceAndroid::takePrices(const std::vector<Store::Item>& items) {
  auto missing = DepositsList::codesForMoney();
  std::erase_if(missing, [&](const std::string& code) {
    return std::ranges::find(items, code, &Store::Item::id) != items.end();
  });
  if (!missing.empty()) Debug::warn("Invalid products: " + Text::join(missing, ","));

  // The catalogue follows the player's currency, so that comes first.
  for (const auto& item : items)
    if (DepositsList::getProductByCode(item.id)) Framework::user().CurrencyCode = item.currency;
  const auto& languages = CapabilitiesFW::capabilities().languages;
  const std::string language = languages.empty() ? "en" : languages.front();
  for (const auto& item : items) {
    const auto product = DepositsList::getProductByCode(item.id);
    if (!product) continue;
    product->setCurrency(item.currency);
    if (const double price = readPrice(item.price, language); price > 0)
      product->setPrice(price);
    else
      Debug::error("Billings problem with parse price :" + item.id + " - " + item.price);
    product->setPriceString(item.price);  // that is what will be charged
  }
}

double BillingServiceAndroid::readPrice(std::string_view text, std::string_view language) {
  const auto written = withLatinDigits(text);
  const auto first = std::ranges::find_if(written, isDigit);
  const auto last = std::find_if(written.rbegin(), written.rend(), isDigit).base();
  std::string number;
  if (first != written.end()) std::copy_if(first, last, std::back_inserter(number), isPartOfNumber);
  const char own = decimalSignOf(language);
  for (const char sign : {own, own == '.' ? ',' : '.'})
    if (const auto price = readNumber(number, sign)) return *price;
  return 0;
}

// Orders.

void BillingServiceAndroid::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  const PurchaseResult wanted{product, quantity};
  if (_isOpen) return pay(wanted);
  open([this, wanted] {
    if (!_isOpen) return BillingProcessor::requestBuyFailed(wanted);
    update();
    pay(wanted);
  });
}

void BillingServiceAndroid::pay(const PurchaseResult& wanted) {
  _wanted = wanted;
  _store->pay(wanted.product->code, Framework::user().ExternalID(),
              alive([this, wanted](const Store::Payment& payment) { onPayment(wanted, payment); }));
}

// What was paid before is not sold again until the player has it. So whoever wanted to pay for the same may
// be waiting for that.
void BillingServiceAndroid::onPayment(const PurchaseResult& wanted, const Store::Payment& payment) {
  const bool isAwaited = _wanted.product == wanted.product;  // else the player has been told already
  if (isAwaited) _wanted = {};
  if (payment.state == Store::Payment::State::PAID)
    return deliver({payment.receipt, wanted.product, wanted.quantity, isAwaited, true});
  Debug::log("Not paid: " + payment.message);
  if (!isAwaited) return;
  if (payment.state == Store::Payment::State::PENDING) return BillingProcessor::requestBuyPending(wanted);
  findOrders([this, wanted](const auto& orders) {
    if (!deliver(orders, wanted)) BillingProcessor::requestBuyFailed(wanted);
  });
}

void BillingServiceAndroid::deliverEarlierOrders() {
  if (!_isOpen) return init();
  if (!_wanted.product) return findOrders([this](const auto& orders) { deliver(orders, {}); });
  // The player comes back from paying, and the store is about to tell how that went. If it doesn't, the
  // receipt does.
  Run::device().timers().callAfter(PATIENCE, alive([this, wanted = _wanted] {
                                     if (_wanted.product != wanted.product) return;
                                     findOrders([this, wanted](const auto& orders) {
                                       if (deliver(orders, wanted)) _wanted = {};
                                     });
                                   }));
}

void BillingServiceAndroid::findOrders(const Found& callback) {
  _store->findUnconsumed(alive([this, callback](const std::vector<Store::Receipt>& receipts) {
    findPayers({receipts.begin(), receipts.end()}, {}, callback);
  }));
}

// The store knows the phone's owner alone.
void BillingServiceAndroid::findPayers(std::deque<Store::Receipt> receipts, std::vector<Order> orders,
                                       const Found& callback) {
  while (!receipts.empty()) {
    const auto receipt = receipts.front();
    receipts.pop_front();
    orders.push_back({receipt, DepositsList::getProductByCode(receipt.productId)});
    if (receipt.payload.empty() || receipt.payload == Framework::user().ExternalID()) continue;
    return SetupLoader::askForKey(receipt.payload, alive([=, this](const Value& payer) mutable {
                                    if (payer.isMissing())
                                      orders.pop_back();
                                    else if (payer["idExternal"].toText() != Framework::user().ExternalID())
                                      orders.back().payersKey = payer["authKey"].toText();
                                    findPayers(receipts, orders, callback);
                                  }));
  }
  callback(orders);
}

// Whether the one that the player waits for is among them.
bool BillingServiceAndroid::deliver(const std::vector<Order>& orders, const PurchaseResult& awaited) {
  bool isFound = false;
  for (auto order : orders) {
    order.isAwaited = !isFound && awaited.product && order.receipt.productId == awaited.product->code &&
                      order.payersKey.empty() && !_orders.contains(order.receipt.token);
    isFound |= order.isAwaited;
    deliver(order);
  }
  return isFound;
}

void BillingServiceAndroid::deliver(const Order& order) {
  const auto [known, isUnknown] = _orders.emplace(order.receipt.token, false);
  if (!isUnknown) {  // stores may tell a thing twice, or forget that it was used up
    if (known->second) consume(order);
    return;
  }
  const auto& [orderId, productId, token, signature, payload] = order.receipt;
  Debug::log("Purchase: " + orderId + ", " + productId);
  const auto purchases =
      Value::list({Value::map({{"signature", signature}, {"orderId", orderId}, {"itemId", productId}})});
  const auto key = order.payersKey.empty() ? Framework::user().AuthKey() : order.payersKey;
  const auto fields = Value::map({{"ak", key},
                                  {"purchases", JsonUtil::encode(purchases)},
                                  {"user_currency", Framework::user().CurrencyCode()}});
  const auto whenDone = alive([this, order](const Value& answer) { onAnswer(order, answer); });
  const HttpOptions options{.tries = order.isAwaited ? TRIES : 1};
  // The store's own screen has sent the game to the background.
  Run::device().callWhenActive([=] { confirm(Urls::BILLING_URL(), fields, whenDone, options); });
}

// The server may tell of other orders, too. Only what it has credited is used up: the store pays back the
// rest. What somebody else has paid is no news for the player.
void BillingServiceAndroid::onAnswer(const Order& order, const Value& answer) {
  if (!answer.isMap() || answer.size() == 0 || answer.contains("error")) return fail(order, answer);
  Value own;
  bool isTold = false;
  for (const auto& [key, entry] : answer.entries()) {
    const auto code = entry["productId"].toText();
    const auto product = DepositsList::getProductByCode(code);
    if (code == order.receipt.productId || (!product && answer.size() == 1)) own = entry;
    if (entry.contains("error") || !entry.contains("completed") || !order.payersKey.empty()) continue;
    isTold = true;
    BillingProcessor::requestBuyDone({product ? product : order.product,
                                      entry.contains("quantity") ? entry["quantity"].toInt() : 1, answer});
  }
  const bool wasCredited = own["error"]["error"].toText() == CREDITED_BEFORE;
  if (own.contains("error") && !wasCredited) return fail(order, answer);
  if (wasCredited && order.isAwaited && !isTold) tellOfEarlierCredit(order, answer);
  if (!isTold && !order.isAwaited) CommonVariables::MainApp().glanceAtUserData();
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
  _store->consume(order.receipt.token, [](bool hasWorked) {
    Debug::log(hasWorked ? "your purchase has been consumed successfully"
                         : "something went wrong! You may try again.");
  });
}

// It stays in the store, and is tried again: after a while, when the player comes back, or wants the same
// again.
void BillingServiceAndroid::fail(const Order& order, const Value& response) {
  _orders.erase(order.receipt.token);
  if (!response.isMap()) tryAgainLater();
  if (order.isAwaited)
    BillingProcessor::requestBuyFailed(
        {order.product, order.quantity, response, PurchaseResult::Money::UNCONFIRMED});
}

}  // namespace ravelo
