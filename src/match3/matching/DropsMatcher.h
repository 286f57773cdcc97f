#pragma once

#include <vector>

#include "match3/matching/DropsComboData.h"
#include "match3/objects/BaseModel.h"

namespace ravelo {

class ActionStep;
class Match3Logic;

// The matches of a physics step: finds them, lets the better ones keep their cells, writes them down, hits
// what stands in them and puts the new specials in place.
class DropsMatcher {
 public:
  explicit DropsMatcher(Match3Logic& level) : _level(level) {}

  // One physics step: matches, diving fire-flies, timed drops, and then the hit cells are forgotten.
  void tick(ActionStep& step, const TriggerDrops& triggers);

  // Whether a swap would do anything. The board stays as it is.
  bool canSwapToMix(const ItemModel& master, const ItemModel& slave) const;
  bool canSwapToCombo(FieldCoord from, FieldCoord to);

  // Of matches that come the best first, keeps those that no better one has taken a cell of. A match that
  // loses still takes its free cells.
  static void filterCombo(std::vector<DropsComboData>& matches);

  int nCascade = 1;     // number of the move's next match
  int nEndCascade = 1;  // the same for the end cascade, where many matches bring one more colour

 private:
  void makeMatches(ActionStep& step, const TriggerDrops& triggers);
  void collectTargets(const DropsComboData& match);
  void createSpecial(const DropsComboData& match, ActionStep& step);

  Match3Logic& _level;
  std::vector<DropsComboData> _matches;
  std::vector<BaseModel*> _targets;  // of one match
};

}  // namespace ravelo
