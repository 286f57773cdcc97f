#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class Product;

// How buying something for coins has ended.
enum class Purchase {
  BOUGHT,         // and the player has it
  TOO_FEW_COINS,  // he may have spent them on another device
  REFUSED,        // by the server, or there is no such product; nothing was charged
};

// Sells what costs coins. The player has to be told by whoever asked:
//
//   Shop::instance().buy("gb_pick_pack_0", alive([this](Purchase result) { ... }));
//
// What costs money is bought through BillingProcessor.
class Shop : public Lifetime {
 public:
  static Shop& instance();

  // The callback comes exactly once. Moves of a pack go to the level on the screen; the callback then waits
  // until its panel has counted them up.
  using WhenDone = std::function<void(Purchase result)>;
  void buy(std::string_view code, WhenDone whenDone);
  void buy(const std::shared_ptr<Product>& product, WhenDone whenDone);
  // Only the moves of a pack, for nothing: in levels that are tried out.
  static void giveMoves(const Product& pack, const std::function<void()>& whenDone);
  bool isBuying() const { return _waiting > 0; }  // for an answer of the server

 private:
  using Item = std::shared_ptr<Product>;

  void onAnswer(const Item& product, const Value& answer, const WhenDone& whenDone);
  void findOut(const Item& product, bool isSold, const WhenDone& whenDone);
  void finish(const Item& product, bool isBought, const WhenDone& whenDone);

  int _waiting = 0;
};

}  // namespace ravelo
