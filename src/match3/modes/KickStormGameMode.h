#pragma once

#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

// Spreads one kind of storm at the end of every move in which none of its kind was hit.
class StormBehavior final : public GameListener {
 public:
  StormBehavior(Match3Logic& level, bool white);

  void tryToExpand(ActionStep& step);

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;
  void onBlockerHit(BlockerModel& blocker, ActionStep& step) override;

 private:
  void grow(ActionStep& step);  // white storms only
  void spread(ActionStep& step);

  Match3Logic& _level;
  SeededRand _random;
  bool _white;
  bool _armed = false;
};

// Clear every storm.
class KickStormGameMode final : public GameModeBase {
 public:
  explicit KickStormGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::CLEAN_CELLS; }
  int initialCount() const override { return _initialNumberOfCloud; }
  int targetCount() const override { return 0; }
  int currentCount() const override { return _numberOfCloud; }
  int remainCount() const override { return _numberOfCloud; }
  void onEndUserMove(ActionStep& step) override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  void beginGame() override;
  void endGame() override;
  void onSpawnCloud(const Match3Event& event);
  void onDamageCloud(const Match3Event& event);

  StormBehavior _blackStorms, _whiteStorms;
  int _numberOfCloud = 0, _initialNumberOfCloud = 0;
};

}  // namespace ravelo
