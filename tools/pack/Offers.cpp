#include "Offers.h"

#include <algorithm>
#include <set>
#include <string_view>

#include "account/products/Product.h"
#include "account/promotions/PromoCodes.h"
#include "account/promotions/PromoData.h"
#include "base/Text.h"

namespace ravelo {
namespace {

using Names = std::vector<std::string>;

const Names CONTENTS{"boosters", "coins", "life"};
const Names PLACES{"login",           "lobby", "round_end", "purchase_failed", "purchase_dismissed",
                   "purchase_success"};
const Names AUDIENCES{"all", "not_payer", "active_payer", "not_active_payer"};
const Names WEEKDAYS{"all", "0", "1", "2", "3", "4", "5", "6"};  // 0 is Sunday
const Names INTERVALS{"[,]", "[,)", "(,]", "(,)"};               // without their numbers

bool isIn(const Names& names, const std::string& name) {
  return std::ranges::find(names, name) != names.end();
}

class Offers {
 public:
  explicit Offers(const Content& content) : _content(content) {}

  std::vector<std::string> check() {
    for (const Value& booster : _content.gameData["powerUps"].items())
      _boosters.push_back(booster["code"].toText());
    for (const char* other : {"extra_moves_5", "extra_moves_15", "extra_moves_50", "unlimited_lives"})
      _boosters.emplace_back(other);
    for (const auto& [id, product] : _content.products.entries())
      checkProduct(id, product);
    for (const auto& [code, promotion] : _content.gameData["promos"].entries())
      checkPromotion(code, promotion);
    return std::move(_mistakes);
  }

 private:
  void say(const std::string& what) { _mistakes.push_back(_file + ": " + _offer + ": " + what); }
  void expectName(const std::string& name, const Names& known) {
    if (!isIn(known, name)) say("there is no \"" + name + "\"; there are " + Text::join(known, ", "));
  }
  // "login,lobby"; left out, it is as the game has it.
  void expectNames(const Value& list, const Names& known) {
    const auto names = list.toText();
    if (names.empty()) return;
    for (const auto name : Text::split(names, ","))
      expectName(std::string(name), known);
  }
  void expectAmount(const std::string& what, const Value& amount) {
    if (!(amount.toNumber() > 0)) say("\"" + what + "\" is more than 0");
  }

  // Each is one that the game reads, or one of the others.
  template <class Fields>
  void expectFields(const Value& row, const Fields& read, const Names& others = {}) {
    for (const auto& [name, value] : row.entries())
      if (std::ranges::find(read, name, [](const auto& field) { return field.first; }) == std::end(read) &&
          !isIn(others, name))
        say("nothing reads \"" + name + "\"");
  }

  void checkProduct(const std::string& id, const Value& product) {
    _file = "data/products.json";
    _offer = product["code"].toText();
    expectFields(product, Product::FIELDS);
    if (product["id"].toText() != id) say("its \"id\" is " + id);
    if (!_products.insert(_offer).second) say("another product has this \"code\"");
    const Value& local = product["tier"][product["currency"].toText()];
    if (!local.isMissing() && local.toNumber() != product["price"].toNumber())
      say("\"price\" and its currency in \"tier\" differ");
    const auto* price = product["type"].text() == "pack" ? "price" : "priceCoins";
    expectAmount(price, product[price]);
    if (product["data"].size() == 0) say("nothing is in it");
    for (const auto& [kind, content] : product["data"].entries()) {
      expectName(kind, CONTENTS);
      if (kind != "boosters") {
        expectAmount(kind, content.isMap() ? content["amount"] : content);
        continue;
      }
      for (const auto& [booster, amount] : content.entries()) {
        expectName(booster, _boosters);
        expectAmount(booster, amount.isMap() ? amount["amount"] : amount);
      }
    }
  }

  void checkPromotion(const std::string& code, const Value& promotion) {
    _file = "data/game_data.json";
    _offer = "the promotion " + code;
    expectFields(promotion, PromoData::FIELDS, {"code", "levels_interval", "custom_settings", "sells"});
    if (!_promotions.insert(promotion["id"].toText()).second) say("another promotion has this \"id\"");
    for (const char* number : {"priority", "show_period", "active_interval", "max_complete_count"})
      if (promotion.has(number) && !promotion[number].isNumber())
        say("\"" + std::string(number) + "\" is a number");
    auto levels = promotion["levels_interval"].toText();
    std::erase_if(levels, [](char sign) { return sign == '~' || (sign >= '0' && sign <= '9'); });
    if (promotion.has("levels_interval") && !isIn(INTERVALS, levels))
      say("\"levels_interval\" looks like [5,20) or [30,~)");
    const Names deals(PromoCodes::DEALS.begin(), PromoCodes::DEALS.end());
    const Names calls(PromoCodes::CALLS.begin(), PromoCodes::CALLS.end());
    if (isIn(deals, code))
      checkDeal(promotion);
    else if (!isIn(calls, code))
      say("it has no window, so nobody ever sees it; limited offers have one as " + Text::join(deals, ", ") +
          ", others as " + Text::join(calls, ", ") + " (src/account/promotions/PromoCodes.h)");
    else if (promotion["active_interval"].toNumber() > 0)
      say("only " + Text::join(deals, ", ") + " can be limited: \"active_interval\" is -1");
    expectName(promotion["type"].toText(), {"monetized", "simple"});
    if (promotion["place_to_show"].toText().empty()) say("\"place_to_show\" is missing");
    expectNames(promotion["place_to_show"], PLACES);
    expectNames(promotion["audience"], AUDIENCES);
    expectNames(promotion["weekdays"], WEEKDAYS);
  }
  // Its window shows the product's title, and whoever buys it ends the offer.
  void checkDeal(const Value& promotion) {
    expectAmount("active_interval", promotion["active_interval"]);
    Names groups;
    for (const auto& [id, product] : _content.products.entries()) {
      const auto group = product["group"].toText();
      if (product["type"].text() != "pack") continue;
      if (!isIn(groups, group)) groups.push_back(group);
      if (group == promotion["sells"].toText() && !product["title"].has("en"))
        say("its product " + product["code"].toText() + " in data/products.json has no \"title\"");
    }
    if (!isIn(groups, promotion["sells"].toText()))
      say("\"sells\" names the \"group\" of its products in data/products.json: " + Text::join(groups, ", "));
  }

  const Content& _content;
  Names _boosters;
  std::set<std::string> _products, _promotions;  // their codes, and ids
  std::string _file, _offer;
  std::vector<std::string> _mistakes;
};

}  // namespace

std::vector<std::string> mistakesInOffers(const Content& content) {
  return Offers(content).check();
}

}  // namespace ravelo
