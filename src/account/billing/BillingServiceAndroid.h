#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "account/billing/BillingService.h"
#include "account/billing/Store.h"

namespace ravelo {

// Pays through the store of a phone. The order of things keeps what was paid from getting lost:
//
//   1. the store takes the money and gives a receipt
//   2. the billing server credits the player with it, once for each order
//   3. the store is told that the receipt is used up
//
// Should the game end in between, or the money come later, the game finds the receipt in the store at its
// next start or when the player comes back to it, and goes on from there. Each order goes to whoever has paid
// it, also when he has logged in since. It waits for a payer whom the server doesn't know on this device.
class BillingServiceAndroid : public BillingService {
 public:
  explicit BillingServiceAndroid(std::shared_ptr<Store> store) : _store(std::move(store)) {}

  void init() override;
  void deliverEarlierOrders() override;
  void requestBuy(const std::shared_ptr<Product>& product, int quantity) override;

  // As whoever reads that language writes numbers: "1.234" is more than a thousand for a German. What can't
  // be meant so is read the other way. 0 if there is no number that we can read.
  static double readPrice(std::string_view text, std::string_view language);

 private:
  struct Order {
    Store::Receipt receipt;
    std::shared_ptr<Product> product;  // none if the game no longer sells it
    int quantity = 1;
    bool isAwaited = false;      // by the player; most orders of earlier runs aren't
    bool isNew = false;          // paid just now
    std::string payersKey = {};  // none: the player has paid it
  };
  using Found = std::function<void(const std::vector<Order>& orders)>;

  void open(std::function<void()> whenDone);
  void takePrices(const std::vector<Store::Item>& items);
  void pay(const PurchaseResult& wanted);
  void onPayment(const PurchaseResult& wanted, const Store::Payment& payment);
  void findOrders(const Found& callback);
  void findPayers(std::deque<Store::Receipt> receipts, std::vector<Order> orders, const Found& callback);
  bool deliver(const std::vector<Order>& orders, const PurchaseResult& awaited);
  void deliver(const Order& order);
  void onAnswer(const Order& order, const Value& answer);
  static void tellOfEarlierCredit(const Order& order, const Value& answer);
  void consume(const Order& order);
  void fail(const Order& order, const Value& response);

  const std::shared_ptr<Store> _store;
  bool _isOpen = false;
  PurchaseResult _wanted;               // while the store has not told how paying went
  std::map<std::string, bool> _orders;  // those of this run by the receipt's token: whether it is credited
};

}  // namespace ravelo
