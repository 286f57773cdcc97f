#include "account/billing/BillingService.h"

#include "account/billing/BillingProcessor.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"

namespace ravelo {

void BillingService::init() {
  update();
}
void BillingService::update() {
  Framework::dispatchEventWith(FwEventType::DEPOSITS_LOADED);
}

void BillingServiceNone::requestBuy(const std::shared_ptr<Product>& product, int quantity) {
  Debug::error("Nothing can be paid on this platform");
  BillingProcessor::requestBuyFailed({product, quantity, {}});
}

}  // namespace ravelo
