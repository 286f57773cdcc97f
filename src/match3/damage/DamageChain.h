#pragma once

#include <span>
#include <vector>

#include "match3/actions/ActionData.h"
#include "match3/damage/Damage.h"
#include "match3/damage/DamageMap.h"
#include "match3/memory/Pool.h"

namespace ravelo {

class Match3Logic;

// Every hit on the board goes through here. An object that is hit sets off what its own damage map reaches,
// and a destroyed one splashes its neighbours, depth first, until no cell is left that has not been hit.
// The order of it all, and of the records it writes, is part of the rules.
class DamageChain {
 public:
  explicit DamageChain(Match3Logic& level);

  // Starts a run of damage: its steps go to the given list, and the register of hit cells starts empty.
  void setLogicalData(ActionRun& steps, const DamageInfo& cause = {});
  // Puts a step at the end of the run, unless nothing happens in it.
  void addStep(const StepRef& step);
  // Ends a physics step: forgets the hit cells and the cause.
  void endStep();

  // Hits that other rules start.
  void destroyTarget(BaseModel& target, ActionStep& step, bool doubleDamage = false);
  // In a step of their own.
  void massDestroyTargets(std::span<BaseModel* const> targets, bool doubleDamage = false,
                          BaseModel* parent = nullptr);
  void useBooster(int x, int y, BoosterType booster);
  // The cells in which it would hit something. None: it would do nothing there.
  std::vector<FieldCoord> reachOf(BoosterType booster, FieldCoord cell) const;

  // A list of targets, each with a single hit. selfScore: their own points count in their records.
  void makeDamageForTargets(std::span<BaseModel* const> targets, ActionStep& step, bool selfScore = false,
                            BaseModel* parent = nullptr);
  // Blocks and stones beside the targets, as after a match.
  void makeMatchingSplashDamageForTargets(std::span<BaseModel* const> targets, ActionStep& step);

  // What each physics step brings after its matches.
  void fireFlyAttack(ActionStep& step);
  void activateTimedInStep(ActionStep& step);  // countdowns fall by one, and those at zero go off

  // Bombs that have blown once blow again when the board has come to rest.
  bool hasActivatedBombs() const;
  void activateSecondBombBlow();

  DamagePull damagePull;
  DamageInfo cause;

 private:
  void hit(BaseModel& target, ActionStep& step, bool selfScore, std::span<BaseModel* const> siblings,
           BaseModel* parent);
  void doubleHit(BaseModel& target, ActionStep& step, BaseModel* parent);
  void activate(const DamageMap& map, ActionStep& step, BaseModel* parent);
  void notifyHit(BaseModel& target, ActionStep& step);
  void launchFireFly(const BaseModel& destroyed);
  void splash(DamageMapKind kind, const BaseModel& maker, ActionStep& step, BaseModel* parent);
  template <class Condition>
  void collectSpecials(std::vector<BaseModel*>& drops, Condition condition) const;

  Match3Logic& _level;
  ActionRun* _steps = nullptr;
  // The chain is recursive, and every depth needs its own.
  Pool<DamageMap> _maps;
  Pool<std::vector<BaseModel*>> _lists;
};

}  // namespace ravelo
