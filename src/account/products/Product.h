#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// Something that the player can buy for money or coins: coins, boosters, a life, or a pack of these.
class Product {
 public:
  static constexpr double UNKNOWN = std::numeric_limits<double>::quiet_NaN();

  Product() = default;
  explicit Product(const Value& record) { parseData(record); }
  void parseData(const Value& record);  // reads everything anew

  int id = 0;        // of the server
  std::string code;  // how the game, the stores and the server call it
  std::string type;  // "coins", "credits", "boosters", "item", "pack", "life"; of contents also a booster
  std::string group;
  int amount = 1;  // units it brings
  int total = 1;   // the same with all its contents
  double discount = 0;
  int priceCoins = 0, priceCoinsOld = 0;
  std::string tag;  // "best_deal", "most_popular" or ""
  bool enabled = false;
  std::string icon;
  Value data;  // the contents, by kind

  // In money.
  double price() const { return _price; }
  void setPrice(double price);
  double priceOld() const { return _priceOld; }  // before the discount
  const std::string& currency() const { return _currency; }
  void setCurrency(std::string_view currency);  // nothing happens if the product has no price in it
  std::string priceString() const;              // as the store writes it, else "1.99 USD"
  void setPriceString(std::string_view price) { _priceString = price; }
  std::string priceStringOld() const;
  double priceUSD() const;

  std::string getTitle(std::string_view language = "en") const;
  std::string getDescription(std::string_view language = "en") const;

  // What it holds, in the order in which it was written down.
  using Contents = std::vector<std::pair<std::string, Product>>;
  const Contents& notRandom() const { return _notRandom; }            // of a bundle of boosters, by booster
  const std::vector<Product>& products() const { return _products; }  // of a pack
  int coins() const { return _coins; }                                // of a pack
  std::vector<Product> boosters() const;                              // of a pack, passes among them

 private:
  void readAmount();
  void readBoosters();
  void readPack();

  double _price = UNKNOWN, _priceOld = UNKNOWN;
  std::string _currency, _priceString;
  Value _tier, _tierOld;  // prices by currency
  Value _title, _description;
  Contents _notRandom;
  std::vector<Product> _products;
  int _coins = 0;

 public:
  // How records call what they set. The build refuses any other name.
  using Field = std::variant<int Product::*, double Product::*, bool Product::*, std::string Product::*,
                             Value Product::*>;
  static constexpr std::pair<std::string_view, Field> FIELDS[] = {{"id", &Product::id},
                                                                  {"code", &Product::code},
                                                                  {"type", &Product::type},
                                                                  {"group", &Product::group},
                                                                  {"amount", &Product::amount},
                                                                  {"total", &Product::total},
                                                                  {"discount", &Product::discount},
                                                                  {"priceCoins", &Product::priceCoins},
                                                                  {"priceCoinsOld", &Product::priceCoinsOld},
                                                                  {"tag", &Product::tag},
                                                                  {"enabled", &Product::enabled},
                                                                  {"icon", &Product::icon},
                                                                  {"data", &Product::data},
                                                                  {"price", &Product::_price},
                                                                  {"priceOld", &Product::_priceOld},
                                                                  {"priceString", &Product::_priceString},
                                                                  {"currency", &Product::_currency},
                                                                  {"tier", &Product::_tier},
                                                                  {"tierOld", &Product::_tierOld},
                                                                  {"title", &Product::_title},
                                                                  {"description", &Product::_description}};
};

}  // namespace ravelo
