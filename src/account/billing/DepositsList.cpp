#include "account/billing/DepositsList.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "account/billing/BillingProcessor.h"
#include "account/player/FwUser.h"
#include "base/ObjectUtils.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Exception.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int NEXT_TRY = 10000;  // milliseconds
constexpr std::array<std::string_view, 6> KINDS{"coins", "credits", "boosters", "item", "pack", "life"};

bool comesFirst(const DepositsList::Item& left, const DepositsList::Item& right) {
  if (left->type == "coins" || left->type == "credits") return left->code > right->code;
  if (left->type != "boosters") return left->code < right->code;
  // Boosters for coins have no price in money and stand behind those that have one.
  const auto rank = [](double price) {
    return std::isnan(price) ? std::numeric_limits<double>::infinity() : price;
  };
  return std::pair(rank(left->price()), left->priceCoins) <
         std::pair(rank(right->price()), right->priceCoins);
}

}  // namespace

void DepositsList::saveDepositsList(Value list) {
  Run::get<DepositsList>().build(list);
}

void DepositsList::build(const Value& records) {
  _lists.clear();
  for (const Value& record : ObjectUtils::getValues(records)) {
    const auto code = record["code"].toText(), type = record["type"].toText();
    if (code.empty() || std::find(KINDS.begin(), KINDS.end(), type) == KINDS.end()) continue;
    auto& product = _products[code];
    if (!product) product = std::make_shared<Product>();
    product->parseData(record);
    _lists[{product->group, product->type}].push_back(product);
  }
  for (auto& [name, list] : _lists)
    std::stable_sort(list.begin(), list.end(), comesFirst);
}

void DepositsList::init() {
  auto& self = Run::get<DepositsList>();
  self._products.empty() ? self.loadDepositsList() : self.askStore();
}

void DepositsList::loadDepositsList() {
  if (!HttpChecker::connectionAvailable()) {
    Run::device().timers().callAfter(NEXT_TRY, alive([this] { loadDepositsList(); }));
    return;
  }
  const auto& user = Framework::user();
  const Http::Callback tryAgain = alive([this](const Value& error) {
    Exception("deposits", "DepositsList loading error", error);
    Run::device().timers().callAfter(NEXT_TRY, alive([this] { loadDepositsList(); }));
  });
  Http::Request(Urls::DEPOSIT_DATA_URL(),
                Value::map({{"ak", user.AuthKey()},
                            {"user_currency", user.CurrencyCode()},
                            {"simple_list", true},
                            {"force", true}}),
                alive([this, tryAgain](const Value& answer) {
                  if (Http::isRefusal(answer)) return tryAgain(answer);
                  if (answer.size() == 0) return;
                  build(answer["depositsList"]);
                  askStore();
                }),
                {}, tryAgain, tryAgain);
}

void DepositsList::askStore() {
  Framework::addEventListener(FwEventType::DEPOSITS_LOADED, listener(&DepositsList::announce));
  BillingProcessor::updateBillingService();
}

void DepositsList::announce() {
  const bool isFirst = !_loaded;
  _loaded = true;
  Framework::dispatchEventWith(FwEventType::DEPOSITS_LOADED_AND_UPDATED);
  if (isFirst) Framework::user().CurrencyCode.changed.addListener(*this, &DepositsList::onCurrencyChanged);
}

void DepositsList::onCurrencyChanged() {
  for (const auto& [code, product] : _products)
    product->setCurrency(Framework::user().CurrencyCode());
  announce();
}

bool DepositsList::loaded() {
  return Run::get<DepositsList>()._loaded;
}

DepositsList::Item DepositsList::getProductByCode(std::string_view code) {
  const auto& products = Run::get<DepositsList>()._products;
  const auto found = products.find(code);
  return found != products.end() ? found->second : nullptr;
}

std::vector<std::string> DepositsList::codesForMoney() {
  std::vector<std::string> codes;
  for (const auto& [code, product] : Run::get<DepositsList>()._products)
    if (product->price() > 0) codes.push_back(code);
  return codes;
}

DepositsList::Items& DepositsList::getListByGroupAndType(std::string_view group, std::string_view type) {
  return Run::get<DepositsList>()._lists[{std::string(group), std::string(type)}];
}

}  // namespace ravelo
