#include "account/products/Product.h"

#include "account/player/UserField.h"

namespace ravelo {

namespace {

// A product of one kind inside another: {"gb_pick": 3} or {"coins": {"amount": 15}}.
Product contentOf(std::string_view kind, const Value& value) {
  const bool isAmount = !value.isMap() && !value.isList();
  const auto content = isAmount ? Value::map({{"amount", value.leadingInt()}, {"percents", 0}}) : value;
  return Product(Value::map({{"type", kind}, {"data", Value::map({{kind, content}})}}));
}

std::string textFor(const Value& texts, std::string_view language, std::string_view none) {
  const Value& text = texts.has(language) ? texts[language] : texts["en"];
  return text.isNone() ? std::string(none) : text.toText();
}

}  // namespace

void Product::parseData(const Value& record) {
  *this = Product();
  for (const auto& [name, field] : FIELDS) {
    if (!record.contains(name)) continue;
    const Value& value = record[name];
    std::visit(
        [&]<class Content>(Content Product::*member) { this->*member = UserField<Content>::convert(value); },
        field);
  }
  _tier = _tier.clone();  // prices change in it
  _tierOld = _tierOld.clone();

  if (!_tierOld.toFlag() && _tier.toFlag()) {
    _tierOld = _tier;  // without a discount both stay the same
    _priceOld = _price;
  }
  if (_currency == "BASE_A") _currency = "RUB";

  if (type == "pack")
    readPack();
  else if (data.contains("boosters") && type == "boosters")
    readBoosters();
  else if (data.contains(type))
    readAmount();
}

void Product::readAmount() {
  const Value& content = data[type];
  amount = total = content["amount"].toInt();
  if (content.contains("discount")) discount = content["discount"].toNumber();
}

void Product::readBoosters() {
  const Value& boosters = data["boosters"];
  if (boosters.contains("amount")) {
    amount = total = boosters["amount"].toInt();
    return;
  }
  amount = total = 0;
  for (const auto& [booster, value] : boosters.entries()) {
    auto& content = _notRandom.emplace_back(booster, contentOf(booster, value)).second;
    amount += content.amount;
    total += content.total;
  }
}

void Product::readPack() {
  for (const auto& [kind, value] : data.entries()) {
    if (kind != "coins" && kind != "credits" && kind != "boosters" && kind != "item") continue;
    _products.push_back(contentOf(kind, value));
    if (kind == "coins") _coins += _products.back().amount;
  }
}

std::vector<Product> Product::boosters() const {
  std::vector<Product> all;
  for (const auto& content : _products)
    for (const auto& [name, booster] : content.notRandom())
      all.push_back(booster);
  return all;
}

void Product::setPrice(double price) {
  _price = price;
  if (_tier.contains(_currency)) _tier.set(_currency, price);
}

void Product::setCurrency(std::string_view currency) {
  if (!_tier.contains(currency)) return;
  _currency = currency;
  _price = _tier[currency].toNumber();
  _priceString.clear();
  if (_tierOld.toFlag()) _priceOld = _tierOld[currency].toNumber();
}

std::string Product::priceString() const {
  return _priceString.empty() ? Value(_price).toText() + " " + _currency : _priceString;
}
std::string Product::priceStringOld() const {
  return Value(_priceOld).toText() + " " + _currency;
}
double Product::priceUSD() const {
  return _tier["USD"].toNumber();
}

std::string Product::getTitle(std::string_view language) const {
  return textFor(_title, language, "No title");
}
std::string Product::getDescription(std::string_view language) const {
  return textFor(_description, language, "No description");
}

}  // namespace ravelo
