/*
 * Turns the level type in the loaded configuration into the object that runs the level. A constant
 * table pairs each type with one instantiation of a template function, and create() walks it and
 * calls the first match. A type without a row is reported as an error event and gets a plain
 * GameModeBase, so the caller receives an object in that case too.
 */
#include <iterator>
#include <string>

#include "match3/events/Match3Debug.h"
#include "match3/level/LevelConfig.h"
#include "match3/modes/BattleGameMode.h"
#include "match3/modes/CollectorGameMode.h"
#include "match3/modes/HiddenRabbitsGameMode.h"
#include "match3/modes/KickStormGameMode.h"
#include "match3/modes/MagicDustGameMode.h"
#include "match3/modes/PotionGameMode.h"
#include "match3/modes/StoneBehavior.h"
#include "match3/modes/StuckRabbitsGameMode.h"
#include "match3/modes/UnravelVineGameMode.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

template <class Mode>
std::unique_ptr<GameModeBase> make(Match3Logic& level) {
  return std::make_unique<Mode>(level);
}

struct Row {
  LevelType type;
  std::unique_ptr<GameModeBase> (*make)(Match3Logic& level);
};
constexpr Row MODES[] = {
    {LevelType::COLLECTOR, &make<CollectorGameMode>},
    {LevelType::BATTLE, &make<BattleGameMode>},
    {LevelType::COLLECT_CONTAINER, &make<CollectPotionGameMode>},
    {LevelType::GET_STUCK, &make<StuckRabbitsGameMode>},
    {LevelType::FIND_HIDDEN, &make<HiddenRabbitsGameMode>},
    {LevelType::CLEAN_CELLS, &make<KickStormGameMode>},
    {LevelType::CLEAN_TILES, &make<UnravelVineGameMode>},
    {LevelType::SPREAD_ALL, &make<MagicDustGameMode>},
    {LevelType::CROSS_LINE, &make<SaveFriendsGameMode>},
};
// A level type added to LevelTypes::ALL without a row stops the build here. Only the counts are
// compared, so each row must name a different type.
static_assert(std::size(MODES) == LevelTypes::ALL.size(), "each of LevelTypes::ALL has its mode in MODES");

}  // namespace

std::unique_ptr<GameModeBase> GameModeBase::create(Match3Logic& level) {
  const LevelType type = level.config().levelVariant.type;
  for (const Row& row : MODES)
    if (row.type == type) return row.make(level);
  const std::string name(nameOf(type));
  Match3Debug::error(level.events(), "Trying to create a non existing game mode '" + name + "'");
  return std::make_unique<GameModeBase>(level);
}

}  // namespace ravelo
