#include <cstdint>
#include <utility>
#include <vector>

#include "base/Json.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/turn/Match3Logic.h"

using namespace ravelo;

namespace {

constexpr int LARGEST_BOARD = 150;  // cells; larger ones only take longer
constexpr std::size_t MOVES = 5;

Value soundLevel() {
  return Json::parse(R"({
      "protocolVersion": "1.0", "levelType": "collector", "movesLimit": 9, "randomSeed": 3, "numberOfColors": 5,
      "floodedLayers": [], "saveBubble": [], "maxNumberOfTargets": 2,
      "tileMap": [[[20000], [20000], [20000], [20000], [20000]], [[20000], [20000], [20000], [20000], [20000]],
                  [[20000], [20000], [20000], [20000], [20000]], [[20000], [20000], [20000], [20000], [20000]],
                  [[20000], [20000], [20000], [20000], [20000]], [[20000], [20000], [20000], [20000], [20000]]],
      "trafficMap": [[[0, 1], [0, 1], [0, 1], [0, 1], [0, 1]], [[0, 1], [0, 1], [0, 1], [0, 1], [0, 1]],
                     [[0, 1], [0, 1], [0, 1], [0, 1], [0, 1]], [[0, 1], [0, 1], [0, 1], [0, 1], [0, 1]],
                     [[0, 1], [0, 1], [0, 1], [0, 1], [0, 1]], [[0, 1], [0, 1], [0, 1], [0, 1], [0, 1]]]})");
}

}  // namespace

// The text holds keys that replace those of a sound level. Whatever is not refused can be played.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const Value changes = Json::parse({reinterpret_cast<const char*>(data), size});
  if (!changes.isMap()) return -1;
  const Value object = soundLevel();
  for (const Value::Entry& entry : changes.entries())
    Value(object).set(entry.key, entry.value);

  Match3EventDispatcher bus;
  auto config = LevelConfigFactory::createFromObject(object, bus);
  if (!config || config->sizeX() * config->sizeY() > LARGEST_BOARD) return 0;
  MovesLog log(bus);
  Match3Logic level(std::move(config), LevelInfo(object), bus, log);
  level.init();
  level.startAutoFalling();
  std::vector<DropsBaseData> swaps;
  for (std::size_t move = 0; move < MOVES; ++move) {
    level.moveHelper().getLegalSwaps(swaps);
    if (swaps.empty()) break;
    const DropsBaseData& swap = swaps[move * 7 % swaps.size()];
    level.makeSwap(*level.field().getItem(swap.moveFrom.x, swap.moveFrom.y),
                   *level.field().getItem(swap.moveTo.x, swap.moveTo.y));
  }
  return 0;
}
