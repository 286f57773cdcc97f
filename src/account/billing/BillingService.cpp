#include "account/billing/BillingService.h"

#include <utility>

#include "account/billing/BillingProcessor.h"
#include "base/JsonUtil.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int PAUSE = 60'000;  // milliseconds

}  // namespace

void BillingService::init() {
  update();
}
void BillingService::update() {
  Framework::dispatchEventWith(FwEventType::DEPOSITS_LOADED);
}

void BillingService::requestBuyMobile(const std::string&, const std::shared_ptr<Product>&, int) {
  BillingProcessor::release();
}
void BillingService::requestRedeemGiftCard(const std::shared_ptr<Product>&, int) {
  BillingProcessor::release();
}
void BillingService::requestPromo(const std::shared_ptr<Product>&, int) {
  BillingProcessor::release();
}

void BillingService::requestOffers() {
  Framework::fullscreenModeOff();
}

void BillingService::confirm(const std::string& url, const Value& order,
                             std::function<void(const Value& answer)> whenDone, HttpOptions options) {
  options.isAnswer = [](const Value&) { return true; };
  const auto onAnswer = [whenDone](const Value& text) {
    const auto answer = JsonUtil::parse(text.text());
    whenDone(answer.isMap() || answer.isList() ? answer : nullptr);
  };
  const auto onLost = [whenDone](const Value&) { whenDone({}); };
  Http::SyncRequest(url, order, onAnswer, {}, onLost, onLost, std::move(options));
}

void BillingService::tryAgainLater() {
  if (std::exchange(_isWaiting, true)) return;
  Run::device().timers().callAfter(PAUSE, alive([this] {
                                     _isWaiting = false;
                                     deliverEarlierOrders();
                                   }));
}

void BillingServiceNone::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  Debug::error("Nothing can be paid on this platform");
  BillingProcessor::requestBuyFailed({product, quantity, {}});
}

}  // namespace ravelo
