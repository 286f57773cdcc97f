#pragma once

#include <vector>

#include "match3/actions/ActionData.h"

namespace ravelo {

class CellModel;
class DamageMap;
class FieldModel;
struct DropsComboData;
struct FireFlyData;

// Writes records, each at the end of a step. Points are counted here, before anything takes its hit.
namespace ActionDataFactories {

// The flow of the board.
void makeSwap(FieldCoord from, FieldCoord to, ActionStep& step, BoosterType booster = BoosterType::NONE);
void makeWrongSwap(FieldCoord from, FieldCoord to, ActionStep& step);
void makeMove(const CellModel& from, const CellModel& to, const FieldModel& field, DropActionType key,
              ActionStep& step);
void makeJump(const CellModel& cell, const FieldModel& field, ActionStep& step);
void makeSpawn(const ItemModel& drop, const FieldModel& field, ActionStep& step);
void makeTransform(const ItemModel& drop, ActionStep& step, int score = 0);
void makeSilentTransform(const ItemModel& drop, ActionStep& step);
void makeShuffle(FieldCoord center, std::vector<FieldCoord> from, std::vector<FieldCoord> to,
                 ActionStep& step);
void makeAddMoves(int movesToTake, ActionStep& step, int score = 0);
void makeAutoComplete(ActionStep& step);
void makeFlood(std::vector<CellData> cells, ActionStep& step);
void moveCamera(FieldCoord target, ActionStep& step);

// Blockers that spread and grow.
void makeCloudSpawn(const BlockerModel& cloud, ActionStep& step);
void makeCloudGrow(const BlockerModel& cloud, const FieldObjectData& before, ActionStep& step);
void makeVineSpawn(const BlockerModel& vine, ActionStep& step);
void makeDustSpawn(const BlockerModel& dust, ActionStep& step);
void makeSpawnInfection(FieldCoord cell, ActionStep& step);

// Matches and damage. selfScore: the hit object's own points count too.
void makeCombination(const DropsComboData& match, const FieldModel& field, ActionStep& step);
void makeDamage(const DamageMap& map, const BaseModel& trigger, ActionStep& step, bool selfScore);
void makeDoubleDamage(const DamageMap& map, const BaseModel& trigger, ActionStep& step, bool selfScore);
void makeBoosterDamage(int x, int y, BoosterType type, const DamageMap& map, ActionStep& step);
// The lists of the record: a mix that transforms drops puts the new ones in place of its targets.
ActionLists& makeMix(const ItemModel& master, const ItemModel& slave, const DamageMap& map, MixType mix,
                     ActionStep& step);

// Drops that vanish together, without a blast.
void makeMassDestroy(const DamageMap& map, ActionStep& step);

// Fire-flies.
void makeFireFlyMove(const FireFlyData& fly, ActionStep& step);
void makeDive(const DamageMap& map, const FireFlyData& fly, ActionStep& step);

// What the goal collects.
void makeCollectItem(const BaseModel& model, ActionStep& step);
// COLLECT_POTION, COLLECT_BUBBLE, COLLECT_STUCK or BREAK_POTION.
void makeCollect(DropActionType key, const BaseModel& model, ActionStep& step);
void makeCollectHidden(const DamageMap& map, const BaseModel& model, ActionStep& step);
void openBoxWithBugs(const DamageMap& map, const BaseModel& model, ActionStep& step);

}  // namespace ActionDataFactories

}  // namespace ravelo
