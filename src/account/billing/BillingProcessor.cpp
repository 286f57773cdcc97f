#include "account/billing/BillingProcessor.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/billing/BillingServiceAndroid.h"
#include "account/billing/BillingServiceDebug.h"
#include "account/billing/BillingServiceFB.h"
#include "account/billing/DepositsList.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/products/Product.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

BillingProcessor& self() {
  return Run::get<BillingProcessor>();
}

}  // namespace

BillingProcessor::BillingProcessor() = default;
BillingProcessor::~BillingProcessor() = default;

void BillingProcessor::setStore(std::shared_ptr<Store> store) {
  self()._store = std::move(store);
}

std::unique_ptr<BillingService> BillingProcessor::chooseService() const {
  if (Settings::MODE() == "LOCAL") return std::make_unique<BillingServiceDebug>();
  if (CapabilitiesFW::isWEB() && SocialNetwork::isFacebook()) return std::make_unique<BillingServiceFB>();
  if (CapabilitiesFW::isAndroid() && _store) return std::make_unique<BillingServiceAndroid>(_store);
  if (CapabilitiesFW::isAndroid() || CapabilitiesFW::isAmazon() || CapabilitiesFW::isIOS())
    return std::make_unique<BillingServiceNone>();
  return std::make_unique<BillingServiceDebug>();
}

void BillingProcessor::updateBillingService() {
  auto& service = self()._service;
  service ? service->update() : initBillingService();
}

void BillingProcessor::initBillingService() {
  Debug::log("BillingProcessor::initBillingService");
  addPageCallbacks();
  auto& service = self()._service;
  service = self().chooseService();
  service->init();

  // The player comes back to the game, or another one takes it over.
  Run::device().addEventListener(Device::ACTIVATE, self().listener(&BillingProcessor::deliverEarlierOrders));
  for (const auto event : {SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, SocialNetworkEvents::LOGGED_OUT})
    Framework::addEventListener(event, self().listener(&BillingProcessor::deliverEarlierOrders));
}

void BillingProcessor::deliverEarlierOrders() {
  _service->deliverEarlierOrders();
}

// The page may sell as well, but nothing that isn't in the catalogue.
void BillingProcessor::addPageCallbacks() {
  const auto quantityOf = [](const Value& argument) { return std::max(argument.toInt(), 1); };
  ExternalInterfaceManager::addCallback("requestBuy", [=](const Value& arguments) {
    if (const auto product = DepositsList::getProductByCode(arguments[0]["code"].toText()))
      requestBuy(product, quantityOf(arguments[1]));
    return nullptr;
  });
  ExternalInterfaceManager::addCallback("requestBuyMobile", [=](const Value& arguments) {
    requestBuyMobile(arguments[0].toText(), arguments[1].toText(), quantityOf(arguments[2]));
    return nullptr;
  });
}

void BillingProcessor::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  request({product, quantity, {}}, [&](BillingService& service) { service.requestBuy(product, quantity); });
}

void BillingProcessor::requestBuyMobile(const std::string& pricePoint, std::string_view productCode,
                                        int quantity) {
  const auto product = DepositsList::getProductByCode(productCode);
  if (!product) return;
  request({product, quantity, {}},
          [&](BillingService& service) { service.requestBuyMobile(pricePoint, product, quantity); });
}

void BillingProcessor::requestRedeemGiftCard(const std::shared_ptr<Product>& product, int quantity) {
  request({product, quantity, {}},
          [&](BillingService& service) { service.requestRedeemGiftCard(product, quantity); });
}

void BillingProcessor::requestPromo(const std::shared_ptr<Product>& product, int quantity) {
  request({product, quantity, {}}, [&](BillingService& service) { service.requestPromo(product, quantity); });
}

void BillingProcessor::request(const PurchaseResult& wanted,
                               const std::function<void(BillingService&)>& call) {
  auto& service = self()._service;
  if (!wanted.product || !service) return requestBuyFailed(wanted);
  self()._isBuying = true;
  Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, Value::map({{"action", "BILLING"}}));
  Framework::fullscreenModeOff();  // windows of the page would open behind it
  call(*service);
}

bool BillingProcessor::isBuying() {
  return self()._isBuying;
}

void BillingProcessor::checkDeposit(const Product& product, std::function<void(const Value&)> callback) {
  CommonVariables::MainApp().callLobby(
      "checkDeposit", Value::map({{"productId", product.id}, {"vendor", CapabilitiesFW::getVendor()}}),
      std::move(callback));
}

void BillingProcessor::release() {
  self()._isBuying = false;
  Framework::dispatchEventWith(FwEventType::MAIN_APP_HIDE_PRELOADER, Value::map({{"action", "BILLING"}}));
}

void BillingProcessor::requestBuyDone(const PurchaseResult& result) {
  release();
  if (result.product) AnalyticsManager::sendBuyDone(*result.product);
  CommonVariables::MainApp().requestBuyDone(result.product ? std::optional(result.product->priceUSD())
                                                           : std::nullopt);
  tell(FwEventType::BILLING_REQUEST_BUY_DONE, result);
}
void BillingProcessor::requestBuyFailed(const PurchaseResult& result) {
  release();
  CommonVariables::MainApp().glanceAtUserData();  // it may have arrived after all
  tell(FwEventType::BILLING_REQUEST_BUY_FAILED, result);
}
void BillingProcessor::requestBuyDismissed(const PurchaseResult& result) {
  release();
  tell(FwEventType::BILLING_REQUEST_BUY_DISMISSED, result);
}

void BillingProcessor::requestBuyPending(const PurchaseResult& result) {
  release();
  tell(FwEventType::BILLING_REQUEST_BUY_PENDING, result);
}

void BillingProcessor::tell(std::string_view event, const PurchaseResult& result) {
  Framework::dispatchEventWith(event, Value::native(std::make_shared<PurchaseResult>(result)));
}

}  // namespace ravelo
