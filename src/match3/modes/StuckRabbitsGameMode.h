#pragma once

#include "match3/modes/GameModeBase.h"

namespace ravelo {

// Free every stuck drop.
class StuckRabbitsGameMode final : public GameModeBase {
 public:
  explicit StuckRabbitsGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::GET_STUCK; }
  int targetCount() const override { return _targetCount; }
  int currentCount() const override { return _currentCount; }
  void collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) override;
  bool isTarget(const BaseModel& model) const override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  void onCollectStuck(const Match3Event& event);

  int _targetCount = 0, _currentCount = 0;
};

}  // namespace ravelo
