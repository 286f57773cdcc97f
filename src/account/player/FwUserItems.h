#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>
#include <vector>

#include "account/player/FwUserItem.h"
#include "base/Value.h"

namespace ravelo {

// All that one player owns. Answers of the server add and update items, none ever takes one away.
class FwUserItems {
 public:
  using Item = std::shared_ptr<FwUserItem>;

  // In the order in which they came. The game may append its own.
  std::vector<Item> list;

  // A list of items, or a map of them.
  void parse(const Value& rawData);

  // The sum of the amounts, of one code and of some types, or of all.
  int count(std::string_view code = {}, std::initializer_list<std::string_view> types = {}) const;

  // The first that fits, or none.
  Item getItemById(int id) const;
  Item getItemByCode(std::string_view code) const;
  Item getItemBySubCode(std::string_view subcode) const;
  Item getItemByCodeAndSubcode(std::string_view code, std::string_view subcode) const;

  Value toValue() const;
};

}  // namespace ravelo
