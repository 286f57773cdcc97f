#include "match3/modes/MagicDustGameMode.h"

#include "match3/board/FieldModel.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

void MagicDustBehavior::targetDamage(const BaseModel&, ActionStep&, std::span<BaseModel* const>,
                                     const DamageInfo&, const BaseModel*) {}
void MagicDustBehavior::onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) {}
void MagicDustBehavior::onTileHit(const DamageInfo&, ActionStep&) {}

MagicDustGameMode::MagicDustGameMode(Match3Logic& level) : GameModeBase(level), _behavior(level) {}
void MagicDustGameMode::targetDamage(BaseModel& target, ActionStep& step,
                                     std::span<BaseModel* const> siblings, const DamageInfo& cause,
                                     const BaseModel* parent) {
  _behavior.targetDamage(target, step, siblings, cause, parent);
}
int MagicDustGameMode::weighMove(const DropsBaseData&) const {
  return 0;
}
void MagicDustGameMode::prepareFireFlyTargets(FieldCoord) {}
int MagicDustGameMode::weighFireFlyTarget(const CellModel&) const {
  return 0;
}
void MagicDustGameMode::beginGame() {
  GameModeBase::beginGame();
}
int MagicDustGameMode::calcTargetPoints() const {
  return remainCount();
}

}  // namespace ravelo
