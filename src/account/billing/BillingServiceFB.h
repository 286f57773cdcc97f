#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "account/billing/BillingService.h"

namespace ravelo {

// Pays through the social network, where the game runs in its page. The network shows its own windows, and
// the billing server confirms what was paid there.
//
// A page can be reloaded at any moment. So what the network calls paid is kept on the device until the
// billing server has said yes or no to it.
class BillingServiceFB : public BillingService {
 public:
  void init() override;
  void deliverEarlierOrders() override;
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;
  void requestBuyMobile(const std::string& pricePoint, const std::shared_ptr<Product>& product,
                        int quantity) override;
  void requestRedeemGiftCard(const std::shared_ptr<Product>& product, int quantity) override;
  void requestPromo(const std::shared_ptr<Product>& product, int quantity) override;

 private:
  void pay(const std::shared_ptr<Product>& product, int quantity, const Value& parameters);
  void onAnswer(const PurchaseResult& result);
  void onLateAnswer(const Value& asked, const Value& answer);
  static void onError(const PurchaseResult& result);
  void credit(const PurchaseResult& paid, bool isAwaited);
  void onCredited(const PurchaseResult& paid, const Value& answer);

  // Payments that the billing server is being asked about, as text: whether the player waits for the answer.
  std::map<std::string, bool> _isAwaited;
  std::set<std::string> _thanked;  // for these
};

}  // namespace ravelo
