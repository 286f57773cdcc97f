#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "account/billing/Store.h"
#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

// A phone's store. What was paid stays in it, whatever becomes of the game.
struct StandInStore : Store {
  enum class Manner { SOUND, TELLS_TWICE, IS_LATE, SAYS_NOTHING, SAYS_NO, IS_PAID_LATER };

  static void later(std::function<void()> call, int milliseconds = 0) {
    ravelo::Run::device().timers().callAfter(milliseconds, std::move(call));
  }

  void open(const std::vector<std::string>& codes,
            std::function<void(const std::vector<Item>&, const std::string&)> callback) override {
    std::vector<Item> items;
    for (const auto& code : codes)
      items.push_back({code, "1,99 €", "EUR"});
    if (isShut) items.clear();
    later([=] { callback(items, ""); });
  }

  void pay(const std::string& code, const std::string& payload,
           std::function<void(const Payment&)> callback) override {
    for (const auto& [token, receipt] : unconsumed)
      if (receipt.productId == code) return later([=] { callback({.message = "already owned"}); });
    if (manner == Manner::SAYS_NO) return later([=] { callback({.message = "cancelled"}); });
    const auto order = std::to_string(++paid);
    const Receipt receipt{"order " + order, code, "token " + order, "signed", payload};
    if (manner == Manner::IS_PAID_LATER) {
      pending = receipt;
      return later([=] { callback({.state = Payment::State::PENDING}); });
    }
    unconsumed[receipt.token] = receipt;
    if (manner == Manner::SAYS_NOTHING) return;
    const auto tell = [=] { callback({Payment::State::PAID, receipt}); };
    later(tell, manner == Manner::IS_LATE ? 1000 : 0);
    if (manner == Manner::TELLS_TWICE) later(tell, 50);
  }

  void findUnconsumed(std::function<void(const std::vector<Receipt>&)> callback) override {
    std::vector<Receipt> receipts;
    for (const auto& [token, receipt] : unconsumed)
      receipts.push_back(receipt);
    later([=] { callback(receipts); });
  }

  void consume(const std::string& token, std::function<void(bool)> callback) override {
    const bool isForgotten = std::exchange(forgetsToConsume, false);
    later([=, this] { callback(!isForgotten && unconsumed.erase(token) > 0); });
  }

  Manner manner = Manner::SOUND;
  bool forgetsToConsume = false, isShut = false;
  int paid = 0;
  std::map<std::string, Receipt> unconsumed;
  Receipt pending;
};

}  // namespace ravelo
