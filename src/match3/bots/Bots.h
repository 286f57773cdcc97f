#pragma once

#include <optional>

#include "match3/matching/DropsComboData.h"

namespace ravelo {

class Match3Logic;
class SeededRand;

// Players that need no screen. Each looks at a board at rest and picks a swap; nothing when there is none.
using Bot = std::optional<DropsBaseData> (*)(const Match3Logic& level, SeededRand& random);

namespace Bots {
// Any legal swap, each as likely as the other: finds what no player would try.
std::optional<DropsBaseData> playAnything(const Match3Logic& level, SeededRand& random);
// The swap that a hint would show. Draws nothing.
std::optional<DropsBaseData> followHint(const Match3Logic& level, SeededRand& random);
}  // namespace Bots

}  // namespace ravelo
