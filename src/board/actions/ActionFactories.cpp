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
using enum DropActionType;
using enum MixType;

constexpr std::string_view SILENT;
constexpr bool FLIGHT = true;

template <class Kind, std::size_t COUNT>
using Table = std::array<std::pair<Kind, ActionTraits>, COUNT>;

template <class Kind, std::size_t COUNT>
constexpr bool isInOrder(const Table<Kind, COUNT>& table) {
  for (std::size_t i = 0; i < COUNT; ++i)
    if (table[i].first != static_cast<Kind>(i)) return false;
  return true;
}

constexpr Table<DropActionType, DROP_ACTION_TYPE_NAMES.size()> ACTIONS{{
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
static_assert(isInOrder(ACTIONS));

// What fire-flies do comes with the next steps.
constexpr Table<MixType, static_cast<std::size_t>(MixType::NONE) + 1> MIXES{{
    {DOUBLE_PAINT, {fullPaintMix}},
    {PAINT_PLUS_COLOR_BOMB, {superBombMix}},
    {DOUBLE_COLOR_BOMB, {superBombMix}},
    {PAINT_PLUS_BOMB, {transformAndPaintMix}},
    {PAINT_PLUS_STRIPE, {transformAndPaintMix}},
    {PAINT_PLUS_FIREFLY, {transformAndPaintMix}},
    {BOMB_PLUS_COLOR_BOMB, {massTransformMix}},
    {STRIPE_PLUS_COLOR_BOMB, {massTransformMix}},
    {FIREFLY_PLUS_COLOR_BOMB, {massTransformMix}},
    {STRIPE_PLUS_BOMB, {tripleStripeCrossMix}},
    {DOUBLE_BOMB, {radiusMix}},
    {PAINT_ACTIVATE, {paintMix}},
    {COLOR_BOMB_ACTIVATE, {colorBombMix}},
    {DOUBLE_STRIPE, {stripeCrossMix}},
    {FIREFLY_PLUS_BOMB, {mix}},
    {FIREFLY_PLUS_STRIPE, {mix}},
    {DOUBLE_FIREFLY, {mix}},
    {NONE, {mix}},
}};
static_assert(isInOrder(MIXES));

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
  if (record.key == DESTROY) return findDestroy(record.type);
  if (record.key == MIX) return MIXES[static_cast<std::size_t>(record.mix)].second;
  return ACTIONS[static_cast<std::size_t>(record.key)].second;
}

}  // namespace ravelo
