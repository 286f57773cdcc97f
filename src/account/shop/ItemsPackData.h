#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// What is in the packs that the game offers when a level runs out of moves.
class ItemsPackData {
 public:
  struct Row {
    std::string type;  // "extra_moves_5", or "pfb_bomb" for special drops on the board
    Value data;        // {amount}
  };

  static std::vector<Row> getPackItemsByName(std::string_view name);  // by the product's code
  static int lengthPack();  // packs that take turns: "prefail_pack_0" and so on
};

}  // namespace ravelo
