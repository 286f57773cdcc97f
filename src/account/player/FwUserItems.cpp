#include "account/player/FwUserItems.h"

#include <algorithm>
#include <cmath>

#include "base/ObjectUtils.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

// Nobody owns more kinds of things. An answer with more is broken, and each item costs a look at all others.
constexpr std::size_t MOST_ITEMS = 1000;

template <class Condition>
FwUserItems::Item findFirst(const std::vector<FwUserItems::Item>& list, Condition condition) {
  const auto found =
      std::find_if(list.begin(), list.end(), [&](const auto& item) { return condition(*item); });
  return found != list.end() ? *found : nullptr;
}

}  // namespace

void FwUserItems::parse(const Value& rawData) {
  std::size_t merged = 0;
  for (const Value& object : ObjectUtils::getValues(rawData)) {
    if (!object.isMap()) continue;
    if (++merged > MOST_ITEMS) break;
    auto item = getItemById(object["id"].toInt());
    if (!item) {
      if (list.size() >= MOST_ITEMS) continue;
      item = std::make_shared<FwUserItem>();
      list.push_back(item);
    }
    item->setItemProperties(object);
    item->startCountdown(Time::serverUnixTime());
  }
}

int FwUserItems::count(std::string_view code, std::initializer_list<std::string_view> types) const {
  double sum = 0;
  for (const auto& item : list) {
    if (!code.empty() && item->code != code) continue;
    if (types.size() > 0 && std::find(types.begin(), types.end(), item->type) == types.end()) continue;
    if (std::isfinite(item->amount)) sum = std::trunc(sum + item->amount);
  }
  return Value(sum).toInt();
}

FwUserItems::Item FwUserItems::getItemById(int id) const {
  return findFirst(list, [&](const FwUserItem& item) { return item.id == id; });
}
FwUserItems::Item FwUserItems::getItemByCode(std::string_view code) const {
  return findFirst(list, [&](const FwUserItem& item) { return item.code == code; });
}
FwUserItems::Item FwUserItems::getItemBySubCode(std::string_view subcode) const {
  return findFirst(list, [&](const FwUserItem& item) { return item.subcode == subcode; });
}
FwUserItems::Item FwUserItems::getItemByCodeAndSubcode(std::string_view code,
                                                       std::string_view subcode) const {
  return findFirst(list,
                   [&](const FwUserItem& item) { return item.code == code && item.subcode == subcode; });
}

Value FwUserItems::toValue() const {
  auto items = Value::list();
  for (const auto& item : list)
    items.push(item->toValue());
  return Value::map({{"list", items}});
}

}  // namespace ravelo
