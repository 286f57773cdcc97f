#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// A booster that comes as a bonus, and how many of it the player has.
struct FwUserBingoBooster {
  const int id;
  const std::string code;
  int amount = 0;

  Value toObject() const;
};

// All of a player's.
class FwUserBingoBoosters {
 public:
  using Item = std::shared_ptr<FwUserBingoBooster>;

  explicit FwUserBingoBoosters(const Value& rawData = {}) { parse(rawData); }

  // Takes over a server's list. Those that it leaves out are used up; without a list nothing changes.
  void parse(const Value& rawData);
  int count() const;
  Value toObject() const;  // by id

  // None if there is no such booster.
  Item getBingoBoosterById(int id) const;
  Item getBingoBoosterByCode(std::string_view code) const;

  std::vector<Item> list;
};

}  // namespace ravelo
