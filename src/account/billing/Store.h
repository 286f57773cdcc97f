#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ravelo {

// The store of a phone, as its system offers it. A phone's build implements it. All answers come later, never
// inside the call.
class Store {
 public:
  virtual ~Store() = default;

  struct Item {
    std::string id;               // the product's code
    std::string price, currency;  // "1,99 €", "EUR"
  };
  // What was paid. It is the player's until it is consumed, whatever becomes of the game meanwhile; and as
  // long as it isn't, the store does not sell the same again.
  struct Receipt {
    std::string orderId, productId, token, signature;
  };

  // None of the products: the store can't be used.
  virtual void open(
      const std::vector<std::string>& codes,
      std::function<void(const std::vector<Item>& items, const std::string& message)> callback) = 0;
  // None: the player has changed their mind, or the store has failed.
  virtual void pay(
      const std::string& code, const std::string& payload,
      std::function<void(const std::optional<Receipt>& receipt, const std::string& message)> callback) = 0;
  virtual void findUnconsumed(std::function<void(const std::vector<Receipt>& receipts)> callback) = 0;
  virtual void consume(const std::string& token, std::function<void(bool hasWorked)> callback) = 0;
};

}  // namespace ravelo
