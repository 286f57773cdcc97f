#include "board/actions/ActionFactories.h"

#include <array>

#include "board/actions/Actions.h"
#include "match3/actions/ActionData.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

using namespace Actions;
using namespace SoundNames;

constexpr std::string_view SILENT;
constexpr bool FLIGHT = true;

// In the order of DropActionType.
constexpr std::array ACTIONS = std::to_array<ActionTraits>({
    {verticalMove},
    {diagonalMove},
    {portalMove},
    {dropSpawn},
    {jump},
    {Actions::swap, MOVE_RIGHT},
    {wrongSwap, MOVE_WRONG},
    {simpleCombination},
    {transformCombination},
    {targetDestroy},  // unless it has a blast: see below
    {targetDestroy},
    {mix},  // unless it has effects: see below
    {Actions::transform},
    {silentTransform},
    {fireFlyMove},
    {fireFlyDive, BUBBLE_BLOW},
    {spawnDust},
    {spawnVine},
    {spawnCloud, DESTROY_CLOUD},
    {growCloud},
    {collectItem, SILENT, FLIGHT},
    {collect, BREAK_BATTERY, FLIGHT},
    {collect, COLLECT_VIP, FLIGHT},
    {collect, COLLECT_AWARD, FLIGHT},
    {collectHidden, SILENT, FLIGHT},
    {breakPotion, BREAK_BATTERY, FLIGHT},
    {openBoxWithBugs, SILENT, FLIGHT},
    {addMoves},
    {autoComplete},
    {Actions::shuffle, SHUFFLE},
    {floodRow},
    {moveCamera},
    {splashCell},
    {massDestroy},
    {spawnInfection},
});
static_assert(ACTIONS.size() == DROP_ACTION_TYPE_NAMES.size(), "each DropActionType has its row in ACTIONS");

// In the order of MixType. What fire-flies do comes with the next steps.
constexpr std::array<ActionTraits, static_cast<std::size_t>(MixType::NONE) + 1> MIXES{{
    {fullPaintMix},
    {superBombMix},
    {superBombMix},
    {transformAndPaintMix},
    {transformAndPaintMix},
    {transformAndPaintMix},
    {massTransformMix},
    {massTransformMix},
    {massTransformMix},
    {tripleStripeCrossMix},
    {radiusMix},
    {paintMix},
    {colorBombMix},
    {stripeCrossMix},
    {mix},
    {mix},
    {mix},
    {mix},
}};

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
  if (record.key == DropActionType::MIX) return MIXES[static_cast<std::size_t>(record.mix)];
  return ACTIONS[static_cast<std::size_t>(record.key)];
}

}  // namespace ravelo
