#pragma once

#include <memory>

#include "account/billing/PurchaseResult.h"
#include "base/Lifetime.h"

namespace ravelo {

// One way to pay. It answers every request with exactly one of BillingProcessor's three results, in whatever
// way the payment goes.
class BillingService : public Lifetime {
 public:
  virtual ~BillingService() = default;

  // Raises FwEventType::DEPOSITS_LOADED as soon as prices are known; here they are those of the catalogue.
  virtual void init();
  virtual void update();
  virtual void requestBuy(const std::shared_ptr<Product>& product, int quantity) = 0;
};

// Where no way to pay exists: every purchase fails, and the rest of the shop works.
class BillingServiceNone : public BillingService {
 public:
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;
};

}  // namespace ravelo
