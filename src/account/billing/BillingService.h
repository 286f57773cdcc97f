#pragma once

#include <functional>
#include <memory>
#include <string>

#include "account/billing/PurchaseResult.h"
#include "base/Lifetime.h"
#include "engine/transport/Http.h"

namespace ravelo {

// One way to pay. It answers every request with exactly one of BillingProcessor's results, in whatever way
// the payment goes.
class BillingService : public Lifetime {
 public:
  virtual ~BillingService() = default;

  // Raises FwEventType::DEPOSITS_LOADED as soon as prices are known; here they are those of the catalogue.
  virtual void init();
  virtual void update();
  // What was paid and has not arrived: asked for each time when the player comes back to the game.
  virtual void deliverEarlierOrders() {}
  virtual void requestBuy(const std::shared_ptr<Product>& product, int quantity) = 0;

  // What only the social network has; elsewhere such a request ends at once, without a word.
  virtual void requestBuyMobile(const std::string& pricePoint, const std::shared_ptr<Product>& product,
                                int quantity);  // at one of the prices of a telephone company
  virtual void requestRedeemGiftCard(const std::shared_ptr<Product>& product, int quantity);
  virtual void requestPromo(const std::shared_ptr<Product>& product, int quantity);
  static void requestOffers();  // the page's own, which would open behind a full screen

 protected:
  // Tells the billing server of an order, again if no answer comes. After so many tries the callback gets a
  // missing value, the player goes on, and the order has to be kept for later. An answer that can't be read
  // is null.
  static constexpr int TRIES = 3;
  static void confirm(const std::string& url, const Value& order,
                      std::function<void(const Value& answer)> whenDone,
                      HttpOptions options = {.tries = TRIES});
  // The billing server has not answered: earlier orders are looked for again in a minute.
  void tryAgainLater();

 private:
  bool _isWaiting = false;
};

// Where no way to pay exists: every purchase fails, and the rest of the shop works.
class BillingServiceNone : public BillingService {
 public:
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;
};

}  // namespace ravelo
