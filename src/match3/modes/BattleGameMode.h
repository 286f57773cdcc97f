#pragma once

#include "match3/modes/GameModeBase.h"

namespace ravelo {

// Two sides with colours of their own race to a common count.
class BattleGameMode final : public GameModeBase {
 public:
  enum class Side : std::uint8_t { NONE, LEFT, RIGHT };
  explicit BattleGameMode(Match3Logic& level);

  const std::vector<ItemColor>& leftTargets() const { return _left.colors; }
  const std::vector<ItemColor>& rightTargets() const { return _right.colors; }
  int leftCurrentCount() const { return _left.count; }
  int rightCurrentCount() const { return _right.count; }
  Side winner() const { return _winner; }

  LevelType type() const override { return LevelType::BATTLE; }
  int targetCount() const override;
  int currentCount() const override;
  void collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) override;
  void transformModel(ItemModel& model, ObjectType toType, ItemColor toColor, ActionStep& step) override;
  bool isTarget(const BaseModel& model) const override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  struct Team {
    Side side;
    std::vector<ItemColor> colors;
    int count = 0;

    int timesWanted(ItemColor color) const;  // twice when both of its colours are the same
  };

  int calcTargetPoints() const override { return remainCount(); }
  void onCollectItem(const Match3Event& event);
  void collectFor(Team& team, ItemColor color);

  Team _left{Side::LEFT, {}}, _right{Side::RIGHT, {}};
  Side _winner = Side::NONE;
};

}  // namespace ravelo
