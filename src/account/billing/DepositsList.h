#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "account/products/Product.h"
#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// The catalogue of all products. It comes with the game; one that has none asks its server. Stores and the
// player's currency change its prices.
class DepositsList : public Lifetime {
 public:
  using Item = std::shared_ptr<Product>;
  using Items = std::vector<Item>;

  // Keeps the list that comes with the game. From then on products can be found.
  static void saveDepositsList(Value list);
  // Asks the store for its prices, then tells everybody: FwEventType::DEPOSITS_LOADED_AND_UPDATED.
  static void init();
  static bool loaded();

  static Item getProductByCode(std::string_view code);  // none if there is no such product
  static std::vector<std::string> codesForMoney();      // of all that have a price in money
  // In the shop's order. The catalogue's own list: whoever reorders it reorders the catalogue.
  static Items& getListByGroupAndType(std::string_view group, std::string_view type);

 private:
  void build(const Value& records);
  void loadDepositsList();
  void askStore();
  void announce();
  void onCurrencyChanged();

  std::map<std::string, Item, std::less<>> _products;
  std::map<std::pair<std::string, std::string>, Items> _lists;  // by group and type
  bool _loaded = false;
};

}  // namespace ravelo
