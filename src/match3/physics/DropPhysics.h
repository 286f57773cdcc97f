#pragma once

#include <vector>

#include "match3/actions/ActionData.h"
#include "match3/matching/DropsComboData.h"
#include "match3/physics/ItemFaller.h"
#include "match3/physics/ItemSlider.h"

namespace ravelo {

class Match3Logic;

// Runs the board to rest, one step at a time: what moved is still again, bubbles are released, drops fall,
// slide and fall, fire-flies follow their targets, matches and their damage happen, new drops come, and
// whoever has landed jumps.
class DropPhysics {
 public:
  DropPhysics(Match3Logic& level, SeededRand& random);  // falling and sliding draw from the same stream

  // Adds one step of records for each physics step. The swapped drops reach the matcher in the first only.
  // False when it had to be stopped: the board would go on for ever.
  bool makeFallingCycle(ActionRun& steps, TriggerDrops triggers = {});

 private:
  // Of a whole run. Two cells that feed each other never come to rest, nor does a level of too few colours,
  // where every bomb makes the next one.
  static constexpr std::size_t MAX_STEPS = 2000;

  void makeStep(ActionStep& step, const TriggerDrops& triggers);
  void releaseBubbles(ActionStep& step);
  void makeJumps(ActionStep& step);

  Match3Logic& _level;
  ItemFaller _faller;
  ItemSlider _slider;
  std::vector<ItemModel*> _landing;  // moved in the step before
};

}  // namespace ravelo
