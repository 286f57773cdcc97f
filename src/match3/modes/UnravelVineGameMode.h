#pragma once

#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

// Lets the vines grow or spread at the end of every move in which none was hit.
class UnravelVineBehavior final : public GameListener {
 public:
  explicit UnravelVineBehavior(Match3Logic& level);

  void tryToExpand(ActionStep& step);

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;
  void onBlockerHit(BlockerModel& blocker, ActionStep& step) override;

 private:
  Match3Logic& _level;
  SeededRand _random;
  bool _armed = false;
};

// Clear every vine.
class UnravelVineGameMode final : public GameModeBase {
 public:
  explicit UnravelVineGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::CLEAN_TILES; }
  int initialCount() const override { return _initialNumberOfVine; }
  int targetCount() const override { return 0; }
  int currentCount() const override { return _numberOfVine; }
  int remainCount() const override { return _numberOfVine; }
  void onEndUserMove(ActionStep& step) override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  void beginGame() override;
  void endGame() override;
  void onSpawnVine(const Match3Event& event);
  void onDestroyVine(const Match3Event& event);

  UnravelVineBehavior _behavior;
  int _numberOfVine = 0, _initialNumberOfVine = 0;
};

}  // namespace ravelo
