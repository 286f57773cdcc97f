#include "board/actions/ActionFactories.h"

#include <array>
#include <utility>

#include "board/actions/Actions.h"
#include "match3/actions/ActionData.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

using namespace Actions;
using namespace SoundNames;

constexpr std::string_view SILENT;
constexpr bool FLIGHT = true;

constexpr std::array<std::pair<DropActionType, ActionTraits>, DROP_ACTION_TYPE_NAMES.size()> makeTable() {
  using enum DropActionType;
  return {{
      {MOVE_VERTICAL, {verticalMove}},
      {MOVE_DIAGONAL, {diagonalMove}},
      {MOVE_PORTAL, {portalMove}},
      {SPAWN, {dropSpawn}},
      {JUMP, {jump}},
      {SWAP, {Actions::swap, MOVE_RIGHT}},
      {WRONG_SWAP, {wrongSwap, MOVE_WRONG}},
      {SIMPLE_COMBINATION, {simpleCombination}},
      {TRANSFORM_COMBINATION, {transformCombination}},
      {DESTROY, {targetDestroy}},  // unless it has a blast: see below
      {BOOSTER_DESTROY, {targetDestroy}},
      {MIX, {mix}},  // unless it has effects: see below
      {TRANSFORM, {Actions::transform}},
      {SILENT_TRANSFORM, {silentTransform}},
      {FIRE_FLY_MOVE, {fireFlyMove}},
      {FIRE_FLY_DIVE, {fireFlyDive, BUBBLE_BLOW}},
      {SPAWN_DUST, {spawnDust}},
      {SPAWN_VINE, {spawnVine}},
      {SPAWN_CLOUD, {spawnCloud, DESTROY_CLOUD}},
      {GROW_CLOUD, {growCloud}},
      {COLLECT_ITEM, {collectItem, SILENT, FLIGHT}},
      {COLLECT_POTION, {collect, BREAK_BATTERY, FLIGHT}},
      {COLLECT_BUBBLE, {collect, COLLECT_VIP, FLIGHT}},
      {COLLECT_STUCK, {collect, COLLECT_AWARD, FLIGHT}},
      {COLLECT_HIDDEN, {collectHidden, SILENT, FLIGHT}},
      {BREAK_POTION, {breakPotion, BREAK_BATTERY, FLIGHT}},
      {OPEN_BOX_WITH_BUGS, {openBoxWithBugs, SILENT, FLIGHT}},
      {ADD_MOVES, {addMoves}},
      {AUTOCOMPLETE, {autoComplete}},
      {SHUFFLE, {Actions::shuffle, SoundNames::SHUFFLE}},
      {FLOOD_ROW, {floodRow}},
      {MOVE_CAMERA, {moveCamera}},
      {SPLASH_CELL, {splashCell}},
      {MASS_DESTROY, {massDestroy}},
      {SPAWN_INFECTION, {spawnInfection}},
  }};
}

constexpr auto ACTIONS = makeTable();

constexpr bool isInOrder() {
  for (std::size_t i = 0; i < ACTIONS.size(); ++i)
    if (ACTIONS[i].first != static_cast<DropActionType>(i)) return false;
  return true;
}
static_assert(isInOrder());

ActionTraits findMix(MixType type) {
  switch (type) {
    case MixType::DOUBLE_PAINT:
      return {fullPaintMix};
    case MixType::PAINT_PLUS_COLOR_BOMB:
    case MixType::DOUBLE_COLOR_BOMB:
      return {superBombMix};
    case MixType::PAINT_PLUS_BOMB:
    case MixType::PAINT_PLUS_STRIPE:
    case MixType::PAINT_PLUS_FIREFLY:
      return {transformAndPaintMix};
    case MixType::BOMB_PLUS_COLOR_BOMB:
    case MixType::STRIPE_PLUS_COLOR_BOMB:
    case MixType::FIREFLY_PLUS_COLOR_BOMB:
      return {massTransformMix};
    case MixType::STRIPE_PLUS_BOMB:
      return {tripleStripeCrossMix};
    case MixType::DOUBLE_BOMB:
      return {radiusMix};
    case MixType::PAINT_ACTIVATE:
      return {paintMix};
    case MixType::COLOR_BOMB_ACTIVATE:
      return {colorBombMix};
    case MixType::DOUBLE_STRIPE:
      return {stripeCrossMix};
    default:  // what fire-flies do comes with the next steps
      return {mix};
  }
}

ActionTraits findDestroy(ObjectType type) {
  switch (type) {
    case ObjectType::HORIZONTAL:
    case ObjectType::VERTICAL:
      return {stripeDestroy};
    case ObjectType::BOMB:
    case ObjectType::CHARGED_BOMB:
    case ObjectType::CHARGED_BIG_BOMB:
      return {radiusDestroy};
    case ObjectType::COLOR_BOMB:
      return {colorBombDestroy, DESTROY_COLOR_BOMB};
    case ObjectType::PAINT:
      return {paintDestroy, ACTIVATE_COLORING_BOMB};
    case ObjectType::FLY:
      return {fireFlyDestroy};
    default:
      return {targetDestroy};
  }
}

}  // namespace

ActionTraits ActionFactories::find(const ActionData& record) {
  if (record.booster == BoosterType::SWAP) return {turnRound};
  if (record.key == DropActionType::DESTROY) return findDestroy(record.type);
  if (record.key == DropActionType::MIX) return findMix(record.mix);
  return ACTIONS[static_cast<std::size_t>(record.key)].second;
}

}  // namespace ravelo
