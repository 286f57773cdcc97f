/*
 * Runs the matching part of a physics step: ComboMaker fills _matches, filterCombo thins them out,
 * and the rest are numbered, recorded, turned into damage and at last into specials. The damage
 * goes through the level's DamageChain, whose damagePull holds the cells already hit;
 * collectTargets reads and marks it, so endStep has to come after all damage of the step. _matches
 * and _targets are kept as members but filled anew for each use.
 */
#include "match3/matching/DropsMatcher.h"

#include <algorithm>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/damage/DamageChain.h"
#include "match3/matching/ComboMaker.h"
#include "match3/mixes/MixMaker.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

void DropsMatcher::tick(ActionStep& step, const TriggerDrops& triggers) {
  makeMatches(step, triggers);
  DamageChain& damage = _level.damage();
  damage.fireFlyAttack(step);
  damage.activateTimedInStep(step);
  damage.endStep();
}

// All matches are written down before any of them does damage, and no special comes before the last blast:
// so none is hit in the step that makes it.
void DropsMatcher::makeMatches(ActionStep& step, const TriggerDrops& triggers) {
  ComboMaker::searchCombinations(_level.field(), triggers, _matches);
  if (_matches.empty()) return;
  filterCombo(_matches);
  for (DropsComboData& match : _matches) {
    // Numbers are given after the filter, so a match that lost uses none up: two that stay in a
    // move's first step get 1 and 2.
    match.cascade = nCascade++;
    ++nEndCascade;
    ActionDataFactories::makeCombination(match, _level.field(), step);
  }
  for (const DropsComboData& match : _matches) {
    collectTargets(match);
    _level.damage().makeDamageForTargets(_targets, step);
    _level.damage().makeMatchingSplashDamageForTargets(_targets, step);
  }
  for (const DropsComboData& match : _matches)
    if (match.trigger) createSpecial(match, step);
}

void DropsMatcher::filterCombo(std::vector<DropsComboData>& matches) {
  CellSet taken(CellSet::MAX_CELLS);
  std::erase_if(matches, [&taken](const DropsComboData& match) {
    // Asked before the match adds its own cells, or it would collide with itself. With matches on
    // 1-2-3, 3-4-5 and 5-6-7, the second loses through 3 but takes 4 and 5, so the third loses
    // through 5.
    const bool loses =
        std::any_of(match.cells.begin(), match.cells.end(), [&](int cell) { return taken.has(cell); });
    for (const int cell : match.cells)
      taken.add(cell);
    return loses;
  });
}

// Gathers what a match hits, cell by cell through the stack. The mark set on a cell does not stop
// the walk through that same cell, so several models of one stack can be targets.
void DropsMatcher::collectTargets(const DropsComboData& match) {
  _targets.clear();
  DamagePull& hit = _level.damage().damagePull;
  for (const int index : match.cells) {
    if (hit.isDamageIn(index)) continue;
    const CellModel& cell = _level.field().cellAt(index);
    for (int place = 0; place < cell.stackSize(); ++place) {
      BaseModel* model = cell.stackAt(place);
      if (model->traits().destructible) {
        _targets.push_back(model);
        hit.setDamageTo(index);
      }
      // A shield may be a target itself, but it covers the places after it.
      if (model->traits().shield) break;
    }
  }
}

// Runs after the blasts and still reads the trigger, so the model of a destroyed drop must still
// exist here.
void DropsMatcher::createSpecial(const DropsComboData& match, ActionStep& step) {
  FieldModel& field = _level.field();
  ItemModel& trigger = *match.trigger;
  const ObjectType special = match.config->generate;
  // A lock may have saved the drop.
  if (field.getItem(trigger.x, trigger.y))
    _level.gameMode().transformModel(trigger, special, trigger.color, step);
  field.transformDrop(trigger, special);
}

bool DropsMatcher::canSwapToMix(const ItemModel& master, const ItemModel& slave) const {
  return MixMaker::getMix(master.type, slave.type) != MixType::NONE;
}

// Tries the swap on the real board and takes it back before returning. The search covers the whole
// window, so the answer speaks of this swap only if no match stood before.
bool DropsMatcher::canSwapToCombo(FieldCoord from, FieldCoord to) {
  FieldModel& field = _level.field();
  CellModel &first = *field.getCell(from), &second = *field.getCell(to);
  field.swap(first, second);
  const bool matches = ComboMaker::hasSimpleCombo(field);
  field.swap(first, second);
  return matches;
}

}  // namespace ravelo
