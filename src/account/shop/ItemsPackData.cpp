#include "account/shop/ItemsPackData.h"

#include <algorithm>

#include "account/billing/DepositsList.h"

namespace ravelo {

namespace {

constexpr std::string_view PACKS = "prefail_pack";

}  // namespace

std::vector<ItemsPackData::Row> ItemsPackData::getPackItemsByName(std::string_view name) {
  const auto pack = DepositsList::getProductByCode(name);
  if (!pack || pack->type != "boosters" || !pack->group.starts_with(PACKS)) return {};

  std::vector<Row> rows;
  for (const auto* part : {"boosters", "other"}) {
    const Value& content = pack->data[part];
    for (const auto& [type, data] : content.entries()) {
      const auto known = std::ranges::find(rows, type, &Row::type);
      if (known != rows.end())
        known->data = data;
      else
        rows.push_back({type, data});
    }
  }
  return rows;
}

int ItemsPackData::lengthPack() {
  return static_cast<int>(DepositsList::getListByGroupAndType(PACKS, "boosters").size());
}

}  // namespace ravelo
