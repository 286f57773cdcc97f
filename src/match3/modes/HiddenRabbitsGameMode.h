/*
 * Declares the mode for levels whose goal is to find rabbits hidden under ice. It owns the
 * RabbitMemory, answers both goal counts from it and hands it out read-only, so that other code
 * can look up rabbits without changing them.
 */
#pragma once

#include "match3/modes/GameModeBase.h"
#include "match3/modes/RabbitMemory.h"

namespace ravelo {

// Find the rabbits under the ice. Fire-flies wait in boxes there too.
class HiddenRabbitsGameMode final : public GameModeBase {
 public:
  explicit HiddenRabbitsGameMode(Match3Logic& level);

  const RabbitMemory& rabbitMemory() const { return _memory; }

  LevelType type() const override { return LevelType::FIND_HIDDEN; }
  int targetCount() const override;
  int currentCount() const override;
  void collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) override;
  bool isTarget(const BaseModel& model) const override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  void beginGame() override;
  void onCollectHidden(const Match3Event& event);

  RabbitMemory _memory;
};

}  // namespace ravelo
