#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "account/billing/BillingService.h"

namespace ravelo {

// The web page around the game. It shows the social network's own dialog for payments.
class PaymentPage {
 public:
  virtual ~PaymentPage() = default;
  virtual void show(const Value& parameters, std::function<void(const Value& answer)> callback) = 0;
};

// Pays through the social network, where the game runs in its page.
class BillingServiceFB : public BillingService {
 public:
  explicit BillingServiceFB(std::shared_ptr<PaymentPage> page) : _page(std::move(page)) {}

  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;

 private:
  void onAnswer(const PurchaseResult& result);
  static void onError(const PurchaseResult& result);
  void credit(const PurchaseResult& paid);

  const std::shared_ptr<PaymentPage> _page;
  std::map<std::string, PurchaseResult> _unconfirmed;  // what was paid, by the product's code
};

}  // namespace ravelo
