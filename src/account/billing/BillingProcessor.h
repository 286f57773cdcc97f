#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "account/billing/PurchaseResult.h"
#include "base/Lifetime.h"

namespace ravelo {

class BillingService;
class Store;

// Sells what costs money, through whatever the platform pays with.
//
//   BillingProcessor::requestBuy(pack);
//
// Each purchase ends in at most one event on the framework bus: BILLING_REQUEST_BUY_DONE, _FAILED,
// _DISMISSED or _PENDING, for what will be paid later. Until it ends, the busy overlay covers the screen,
// with the action "BILLING". What a player has paid for earlier, and not yet got, arrives as DONE as well.
class BillingProcessor : public Lifetime {
 public:
  BillingProcessor();
  ~BillingProcessor();

  // The catalogue is built. FwEventType::DEPOSITS_LOADED follows once the store has told its prices.
  static void updateBillingService();

  static void requestBuy(const std::shared_ptr<Product>& product, int quantity = 1);
  // The social network's other ways to the same, on its page.
  static void requestBuyMobile(const std::string& pricePoint, std::string_view productCode, int quantity = 1);
  static void requestRedeemGiftCard(const std::shared_ptr<Product>& product, int quantity = 1);
  static void requestPromo(const std::shared_ptr<Product>& product, int quantity = 1);
  static bool isBuying();  // a purchase is under way

  // Whether a payment for the product has arrived at the game server.
  static void checkDeposit(const Product& product, std::function<void(const Value& answer)> callback);

  // The store of a phone. Its build brings one before the catalogue is built.
  static void setStore(std::shared_ptr<Store> store);

  // For payment services.
  static void requestBuyDone(const PurchaseResult& result);
  static void requestBuyFailed(const PurchaseResult& result);
  static void requestBuyDismissed(const PurchaseResult& result);
  static void requestBuyPending(const PurchaseResult& result);
  static void release();  // the purchase ends without a word

 private:
  std::unique_ptr<BillingService> chooseService() const;
  static void initBillingService();
  void deliverEarlierOrders();
  static void addPageCallbacks();
  static void request(const PurchaseResult& wanted, const std::function<void(BillingService&)>& call);
  static void tell(std::string_view event, const PurchaseResult& result);

  std::shared_ptr<Store> _store;
  std::unique_ptr<BillingService> _service;
  bool _isBuying = false;
};

}  // namespace ravelo
