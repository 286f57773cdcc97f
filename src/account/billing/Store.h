#pragma once

#include <functional>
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
    std::string price, currency;  // "1,99 €", as players read it, and "EUR"
  };
  // What was paid. It is the player's until it is consumed, whatever becomes of the game meanwhile; and as
  // long as it isn't, the store does not sell the same again.
  struct Receipt {
    std::string orderId, productId, token, signature;
    std::string payload = {};  // what went with the payment: whose it is
  };
  struct Payment {
    enum class State {
      PAID,      // and here is the receipt
      PENDING,   // in cash, or by a slow bank: once it is paid, findUnconsumed tells of it
      NOT_PAID,  // the player has changed their mind, or the store has failed
    };
    State state = State::NOT_PAID;
    Receipt receipt = {};
    std::string message = {};  // for the log
  };

  // None of the products: the store can't be used.
  virtual void open(
      const std::vector<std::string>& codes,
      std::function<void(const std::vector<Item>& items, const std::string& message)> callback) = 0;
  virtual void pay(const std::string& code, const std::string& payload,
                   std::function<void(const Payment& payment)> callback) = 0;
  // Of what is paid.
  virtual void findUnconsumed(std::function<void(const std::vector<Receipt>& receipts)> callback) = 0;
  virtual void consume(const std::string& token, std::function<void(bool hasWorked)> callback) = 0;
};

}  // namespace ravelo
