#include "account/billing/BillingProcessor.h"

#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/billing/BillingServiceAndroid.h"
#include "account/billing/BillingServiceDebug.h"
#include "account/billing/BillingServiceFB.h"
#include "account/server/Application.h"
#include "account/shop/Product.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"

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

void BillingProcessor::setPage(std::shared_ptr<PaymentPage> page) {
  self()._page = std::move(page);
}

std::unique_ptr<BillingService> BillingProcessor::chooseService() const {
  if (Settings::MODE() == "LOCAL") return std::make_unique<BillingServiceDebug>();
  if (!Settings::MOBILE() && Settings::NETWORK() == "fb" && _page)
    return std::make_unique<BillingServiceFB>(_page);
  if (CapabilitiesFW::isAndroid() && _store) return std::make_unique<BillingServiceAndroid>(_store);
  if (CapabilitiesFW::isAndroid() || CapabilitiesFW::isAmazon() || CapabilitiesFW::isIOS())
    return std::make_unique<BillingServiceNone>();
  return std::make_unique<BillingServiceDebug>();
}

void BillingProcessor::updateBillingService() {
  auto& service = self()._service;
  if (service) return service->update();
  service = self().chooseService();
  service->init();
}

void BillingProcessor::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  if (!product || !self()._service) return requestBuyFailed({product, quantity, {}});
  self()._isBuying = true;
  Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, Value::map({{"action", "BILLING"}}));
  self()._service->requestBuy(product, quantity);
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
  CommonVariables::MainApp().requestBuyDone(result);
  tell(FwEventType::BILLING_REQUEST_BUY_DONE, result);
}
void BillingProcessor::requestBuyFailed(const PurchaseResult& result) {
  release();
  if (result.isUnconfirmed) CommonVariables::MainApp().glanceAtUserData();  // it may have arrived after all
  tell(FwEventType::BILLING_REQUEST_BUY_FAILED, result);
}
void BillingProcessor::requestBuyDismissed(const PurchaseResult& result) {
  release();
  tell(FwEventType::BILLING_REQUEST_BUY_DISMISSED, result);
}

void BillingProcessor::tell(std::string_view event, const PurchaseResult& result) {
  Framework::dispatchEventWith(event, Value::native(std::make_shared<PurchaseResult>(result)));
}

}  // namespace ravelo
