#include "match3/modes/PotionGameMode.h"

#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

PotionBehavior::PotionBehavior(Match3Logic& level, FloodManager& flood) : _level(level), _flood(flood) {}
void PotionBehavior::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {}
void PotionBehavior::onItemRemoved(ItemModel&, ActionStep&) {}

PotionGameMode::PotionGameMode(Match3Logic& level)
    : GameModeBase(level), _flood(level.field(), {}), _behavior(level, _flood) {}

CollectPotionGameMode::CollectPotionGameMode(Match3Logic& level) : PotionGameMode(level) {}
int CollectPotionGameMode::targetCount() const {
  return static_cast<int>(_flood.mistFillRows().size());
}
void CollectPotionGameMode::collectModel(const DamageMap*, BaseModel&, ActionStep&) {}
void CollectPotionGameMode::transformModel(ItemModel&, ObjectType, ItemColor, ActionStep&) {}
bool CollectPotionGameMode::isTarget(const BaseModel&) const {
  return false;
}
int CollectPotionGameMode::weighMove(const DropsBaseData&) const {
  return 0;
}
int CollectPotionGameMode::weighFireFlyTarget(const CellModel&) const {
  return 0;
}
int CollectPotionGameMode::calcTargetPoints() const {
  return remainCount();
}

SaveFriendsGameMode::SaveFriendsGameMode(Match3Logic& level) : PotionGameMode(level) {}
void SaveFriendsGameMode::collectModel(const DamageMap*, BaseModel&, ActionStep&) {}
bool SaveFriendsGameMode::isTarget(const BaseModel&) const {
  return false;
}
int SaveFriendsGameMode::weighMove(const DropsBaseData&) const {
  return 0;
}
void SaveFriendsGameMode::prepareFireFlyTargets(FieldCoord) {}
int SaveFriendsGameMode::weighFireFlyTarget(const CellModel&) const {
  return 0;
}
int SaveFriendsGameMode::calcTargetPoints() const {
  return remainCount();
}

}  // namespace ravelo
