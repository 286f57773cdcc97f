#pragma once

#include <map>
#include <span>
#include <string_view>

namespace ravelo {

struct DropsBaseData;

// Counts a level's moves by the names of their matches and mixes: those that the player could have made, and
// those that he made. The end-of-level report carries both. Ordinary play counts none.
class MovesStatistic {
 public:
  using Counts = std::map<std::string_view, int>;

  void pushPossible(std::span<const DropsBaseData> moves);
  void pushActivated(const DropsBaseData& move);
  const Counts& possible() const { return _possible; }
  const Counts& activated() const { return _activated; }

 private:
  Counts _possible, _activated;
};

}  // namespace ravelo
