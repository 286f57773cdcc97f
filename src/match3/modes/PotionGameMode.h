#pragma once

#include "match3/board/CellSet.h"
#include "match3/board/FloodManager.h"
#include "match3/modes/GameModeBase.h"

namespace ravelo {

// Decides when and where new potions come, and clears a row of mist for each one that leaves the board.
class PotionBehavior final : public GameListener {
 public:
  PotionBehavior(Match3Logic& level, FloodManager& flood);

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;
  void onItemRemoved(ItemModel& item, ActionStep& step) override;

 private:
  // One more where fewer than the limit are on the screen or on their way.
  void bringPotion(int limit, const ItemModel& removed, ActionStep& step);
  int potionsOnScreen() const;
  void stop();

  Match3Logic& _level;
  FloodManager& _flood;
  int _spawnAfterNumSwitches, _minOnScreen, _maxOnScreen;
  int _spawned = 0;  // since the last accepted swap
  int _countdown;
  bool _isTimeToSpawn = false;
};

// What the two modes with mist and potions share.
class PotionGameMode : public GameModeBase {
 public:
  explicit PotionGameMode(Match3Logic& level);

  const FloodManager& floodManager() const { return _flood; }

 protected:
  int weighPotions(const DropsBaseData& move) const;

  FloodManager _flood;

 private:
  PotionBehavior _behavior;
};

// Collect potions until the mist is gone.
class CollectPotionGameMode final : public PotionGameMode {
 public:
  explicit CollectPotionGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::COLLECT_CONTAINER; }
  int targetCount() const override;
  int currentCount() const override { return _currentCount; }
  void collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) override;
  void transformModel(ItemModel& model, ObjectType toType, ItemColor toColor, ActionStep& step) override;
  bool isTarget(const BaseModel& model) const override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  int calcTargetPoints() const override;
  bool collected() const { return _currentCount + _inFlyCount >= targetCount(); }
  void onCollectPotion(const Match3Event& event);

  int _currentCount = 0, _inFlyCount = 0;
  bool _preInstalled;  // all potions stand on the board from the start
};

// Bring the bubbles to the save lines.
class SaveFriendsGameMode final : public PotionGameMode {
 public:
  explicit SaveFriendsGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::CROSS_LINE; }
  int targetCount() const override { return _targetCount; }
  int currentCount() const override { return _currentCount; }
  void collectModel(const DamageMap* map, BaseModel& model, ActionStep& step) override;
  bool isTarget(const BaseModel& model) const override;
  int weighMove(const DropsBaseData& move) const override;
  void prepareFireFlyTargets(FieldCoord from) override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  int calcTargetPoints() const override;
  int weighWaysOfBubbles(const DropsBaseData& move) const;
  void onCollectBubble(const Match3Event& event);

  int _targetCount = 0, _currentCount = 0;
  CellSet _blockersInFront, _itemsInFront;  // of the bubbles, for the next fire-fly
};

}  // namespace ravelo
