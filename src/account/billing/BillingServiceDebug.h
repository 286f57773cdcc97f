#pragma once

#include "account/billing/BillingService.h"

namespace ravelo {

// Pays nothing: the desktop build asks whether a test payment shall go through. A server for players refuses
// it.
class BillingServiceDebug : public BillingService {
 public:
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;

 private:
  void pay(const std::shared_ptr<Product>& product, int quantity);
};

}  // namespace ravelo
