#pragma once

#include "match3/board/Direction.h"
#include "match3/modes/GameModeBase.h"

namespace ravelo {

// Lays dust where drops are destroyed together with dust, or by a special that stood on it.
class MagicDustBehavior final : public GameListener {
 public:
  explicit MagicDustBehavior(Match3Logic& level) : _level(level) {}

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;
  void onTileHit(const DamageInfo& damage, ActionStep& step) override;
  // A drop has been destroyed. It and all others may have left the board: their cells still count.
  void targetDamage(const BaseModel& target, ActionStep& step, std::span<BaseModel* const> siblings,
                    const DamageInfo& cause, const BaseModel* parent);

 private:
  bool isReachedByBlast(const BaseModel& target, const BaseModel& parent, const DamageInfo& cause) const;
  bool isReachedByStripe(const CellModel& target, const CellModel& stripe, bool carries) const;
  void spreadAlong(FieldCoord from, Direction way, bool carries, ActionStep& step);
  void toColor(CellModel& cell, ActionStep& step);
  CellModel& cellOf(const BaseModel& model) const;

  Match3Logic& _level;
};

// Spread dust over every open cell.
class MagicDustGameMode final : public GameModeBase {
 public:
  explicit MagicDustGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::SPREAD_ALL; }
  int targetCount() const override { return _targetCount; }
  int currentCount() const override { return _currentCount; }
  void targetDamage(BaseModel& target, ActionStep& step, std::span<BaseModel* const> siblings,
                    const DamageInfo& cause, const BaseModel* parent) override {
    _behavior.targetDamage(target, step, siblings, cause, parent);
  }
  int weighMove(const DropsBaseData& move) const override;
  void prepareFireFlyTargets(FieldCoord from) override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  void beginGame() override;
  int calcTargetPoints() const override;
  void onDustExpand(const Match3Event& event);

  MagicDustBehavior _behavior;
  int _targetCount = 0, _currentCount = 0;
  bool _startsOnDust = false;  // the next fire-fly
};

}  // namespace ravelo
