#pragma once

#include <map>
#include <string>

#include "account/billing/BillingService.h"

namespace ravelo {

// Pays nothing: the desktop build asks whether a test payment shall go through. A server for players refuses
// it.
class BillingServiceDebug : public BillingService {
 public:
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;

 private:
  void pay(const std::shared_ptr<Product>& product, int quantity, const std::string& order);

  std::map<int, std::string> _unconfirmed;  // orders by the product's id: HttpOptions::mark
};

}  // namespace ravelo
