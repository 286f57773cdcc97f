#include "match3/bots/Bots.h"

#include <vector>

#include "match3/hints/DropsMoveHelper.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

std::optional<DropsBaseData> Bots::playAnything(const Match3Logic& level, SeededRand& random) {
  std::vector<DropsBaseData> swaps;
  level.moveHelper().getLegalSwaps(swaps);
  if (swaps.empty()) return std::nullopt;
  return swaps[random.nextInt(static_cast<std::uint32_t>(swaps.size()))];
}

std::optional<DropsBaseData> Bots::followHint(const Match3Logic& level, SeededRand&) {
  return level.moveHelper().getBestPossibleMove();
}

}  // namespace ravelo
