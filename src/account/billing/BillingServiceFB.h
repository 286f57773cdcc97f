#pragma once

#include <map>
#include <memory>
#include <string>

#include "account/billing/BillingService.h"

namespace ravelo {

// Pays through the social network, where the game runs in its page. The network shows its own windows, and
// the billing server confirms what was paid there.
class BillingServiceFB : public BillingService {
 public:
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;
  void requestBuyMobile(const std::string& pricePoint, const std::shared_ptr<Product>& product,
                        int quantity) override;
  void requestRedeemGiftCard(const std::shared_ptr<Product>& product, int quantity) override;
  void requestPromo(const std::shared_ptr<Product>& product, int quantity) override;

 private:
  void pay(const std::shared_ptr<Product>& product, int quantity, const Value& parameters);
  void onAnswer(const PurchaseResult& result);
  static void onError(const PurchaseResult& result);
  void credit(const PurchaseResult& paid);

  std::map<std::string, PurchaseResult> _unconfirmed;  // what was paid, by the product's code
};

}  // namespace ravelo
