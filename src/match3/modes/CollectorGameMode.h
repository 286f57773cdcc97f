#pragma once

#include "match3/modes/GameModeBase.h"

namespace ravelo {

// One thing to collect: a colour or a kind of drop.
struct CollectorTargetProgress {
  ItemColor color = ItemColor::NONE;
  ObjectType type = ObjectType::NONE;  // where there is no colour
  int target = 0, current = 0;

  bool isComplete() const { return current >= target; }
  std::string_view name() const;
};

// Collect so many of each.
class CollectorGameMode final : public GameModeBase {
 public:
  explicit CollectorGameMode(Match3Logic& level);

  const std::vector<CollectorTargetProgress>& currentTargets() const { return _currentTargets; }

  LevelType type() const override { return LevelType::COLLECTOR; }
  int targetCount() const override;
  int currentCount() const override;
  void collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) override;
  void transformModel(ItemModel& model, ObjectType toType, ItemColor toColor, ActionStep& step) override;
  bool isTarget(const BaseModel& model) const override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  int calcTargetPoints() const override { return remainCount(); }
  void onCollectItem(const Match3Event& event);

  std::vector<CollectorTargetProgress> _currentTargets;
};

}  // namespace ravelo
