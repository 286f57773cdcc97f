#include "account/player/FwUserBingoBoosters.h"

#include <algorithm>
#include <set>

#include "base/ObjectUtils.h"

namespace ravelo {

namespace {

FwUserBingoBoosters::Item find(const std::vector<FwUserBingoBoosters::Item>& list, const auto& isWanted) {
  const auto found = std::ranges::find_if(list, isWanted);
  return found == list.end() ? nullptr : *found;
}

}  // namespace

Value FwUserBingoBooster::toObject() const {
  return Value::map({{"id", id}, {"code", code}, {"amount", amount}});
}

void FwUserBingoBoosters::parse(const Value& rawData) {
  if (rawData.isNone()) return;
  std::set<int> named;
  for (const Value& record : ObjectUtils::getValues(rawData)) {
    const int id = record["id"].leadingInt();
    auto booster = getBingoBoosterById(id);
    if (!booster)
      list.push_back(
          booster = std::make_shared<FwUserBingoBooster>(FwUserBingoBooster{id, record["code"].toText()}));
    booster->amount = record["amount"].leadingInt();
    named.insert(id);
  }
  for (const auto& booster : list)
    if (!named.contains(booster->id)) booster->amount = 0;
}

int FwUserBingoBoosters::count() const {
  int sum = 0;
  for (const auto& booster : list)
    sum += booster->amount;
  return sum;
}

Value FwUserBingoBoosters::toObject() const {
  auto object = Value::map();
  for (const auto& booster : list)
    object.set(std::to_string(booster->id), booster->toObject());
  return object;
}

FwUserBingoBoosters::Item FwUserBingoBoosters::getBingoBoosterById(int id) const {
  return find(list, [id](const Item& booster) { return booster->id == id; });
}
FwUserBingoBoosters::Item FwUserBingoBoosters::getBingoBoosterByCode(std::string_view code) const {
  return find(list, [code](const Item& booster) { return booster->code == code; });
}

}  // namespace ravelo
