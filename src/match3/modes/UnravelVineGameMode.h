#pragma once

#include "match3/modes/SpreadingGameMode.h"

namespace ravelo {

// A vine on the ground either grows over its drop and locks it, or creeps under a drop beside it.
class UnravelVineBehavior final : public SpreadingBehavior {
 public:
  explicit UnravelVineBehavior(Match3Logic& level) : SpreadingBehavior(level) {}

 private:
  using Cells = std::vector<CellModel*>;

  bool isOwnKind(ObjectType type) const override { return BlockerType::isVine(type); }
  void expand(ActionStep& step) override;
  void grow(Cells& tiles, ActionStep& step);
  bool spread(const Cells& locks, const Cells& tiles, ActionStep& step);
  void setVine(ObjectType type, FieldCoord coord, ActionStep& step);
};

// Clear every vine on the ground.
class UnravelVineGameMode final : public SpreadingGameMode {
 public:
  explicit UnravelVineGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::CLEAN_TILES; }
  void onEndUserMove(ActionStep& step) override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  int countGoals() const override;

  UnravelVineBehavior _behavior;
};

}  // namespace ravelo
