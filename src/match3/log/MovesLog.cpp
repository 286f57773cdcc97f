#include "match3/log/MovesLog.h"

#include <array>
#include <utility>

#include "base/Amf3.h"
#include "base/Base64.h"
#include "base/Lzma.h"
#include "match3/events/Match3Debug.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelInfo.h"

namespace ravelo {

namespace {

constexpr std::size_t MAX_LEVELS = 50;
constexpr std::size_t MAX_LEVEL_DATA = 4u << 20;  // unpacked bytes

constexpr std::array<std::string_view, 4> ACTION_NAMES{"swap", "wrong_swap", "booster", "buy_moves"};
constexpr std::array<std::string_view, 3> ACTION_MESSAGES{"Swap from ", "Wrong Swap from ", "Use Booster "};

Value pairOf(FieldCoord coord) {
  return Value::list({coord.x, coord.y});
}
std::string toText(FieldCoord coord) {
  return "[" + std::to_string(coord.x) + "," + std::to_string(coord.y) + "]";
}

}  // namespace

void MovesLog::init(std::uint32_t randomSeed, const LevelInfo& info, const GameFieldData& fieldData) {
  Value dominantColors = nullptr;
  for (const ItemColor color : fieldData.dominantColors)
    dominantColors.push(nameOf(color));
  Value facts = Value::map({{"randomSeed", randomSeed},
                            {"level", info.level},
                            {"version", info.version},
                            {"repeat", info.repeat},
                            {"complete", int{info.complete}},
                            {"lastLevel", int{info.lastLevel}},
                            {"useCompactGroup", int{fieldData.useCompactGroup}},
                            {"usePlayerHelp", int{info.usePlayerHelp}},
                            {"dominantColors", dominantColors}});
  Value startBoosters;
  for (const std::string& booster : info.startBoosters)
    startBoosters.push(booster);
  if (!info.startBoosters.empty()) facts.set("startBoosters", startBoosters);
  if (_levels.size() == MAX_LEVELS) _levels.pop_front();
  _levels.push_back({std::move(facts), {}});
  _levelData = info.levelData.clone();
  _packedLevelData.clear();
}

void MovesLog::pack() const {
  if (_packedLevelData.empty()) _packedLevelData = packLevelData(_levelData);
}

// The player's actions.

void MovesLog::pushMove(FieldCoord from, FieldCoord to) {
  push({.kind = ActionKind::SWAP, .to = to, .from = from});
}
void MovesLog::pushWrongMove(FieldCoord from, FieldCoord to) {
  push({.kind = ActionKind::WRONG_SWAP, .to = to, .from = from});
}
void MovesLog::pushBooster(std::string_view type, FieldCoord to, const FieldCoord* from) {
  push({.kind = ActionKind::BOOSTER,
        .to = to,
        .from = from ? std::optional(*from) : std::nullopt,
        .booster = std::string(type)});
}
void MovesLog::pushBoughtMoves(int movesLeft, std::span<const SpecElementVO> specials) {
  push({.kind = ActionKind::BUY_MOVES,
        .movesLeft = movesLeft,
        .specials = {specials.begin(), specials.end()}});
}

void MovesLog::push(Action action) {
  if (_levels.empty()) return;
  std::vector<Action>& actions = _levels.back().actions;
  actions.push_back(std::move(action));
  if (!_events.hasEventListener(Match3EventType::DEBUG_MESSAGE)) return;
  Match3Debug::log(_events, "MovesLog: Action #" + std::to_string(actions.size()));
  Match3Debug::log(_events, "MovesLog: " + describe(actions.back()));
}

std::string MovesLog::describe(const Action& action) {
  if (action.kind == ActionKind::BUY_MOVES) return "Go on with moves: " + std::to_string(action.movesLeft);
  const std::string_view message = ACTION_MESSAGES[static_cast<std::size_t>(action.kind)];
  const std::string start = action.kind == ActionKind::BOOSTER ? action.booster : toText(*action.from);
  return std::string(message) + start + " to " + toText(action.to);
}

// What others read.

Value MovesLog::toValue(const Action& action) {
  Value entry = Value::map({{"action", ACTION_NAMES[static_cast<std::size_t>(action.kind)]}});
  if (action.kind == ActionKind::BUY_MOVES) {
    Value specials = Value::list();
    for (const SpecElementVO& special : action.specials)
      specials.push(Value::map({{"type", nameOf(special.type)}, {"count", special.count}}));
    entry.set("moves", action.movesLeft);
    entry.set("specials", specials);
    return entry;
  }
  if (!action.booster.empty()) entry.set("type", action.booster);
  if (action.from) entry.set("from", pairOf(*action.from));
  entry.set("to", pairOf(action.to));
  return entry;
}

Value MovesLog::toValue(const Level& level) {
  Value entry = level.facts.clone();
  entry.set("actions", toValue(level.actions));
  return entry;
}

Value MovesLog::toValue(std::span<const Action> actions) {
  Value entries = Value::list();
  for (const Action& action : actions)
    entries.push(toValue(action));
  return entries;
}

Value MovesLog::actions(std::size_t first) const {
  return toValue(std::span(_levels.back().actions).subspan(first));
}

Value MovesLog::log() const {
  Value levels = Value::list();
  for (const Level& level : _levels)
    levels.push(toValue(level));
  pack();
  return Value::map({{"levelsLog", levels}, {"levelData", _packedLevelData}});
}

Value MovesLog::levelLog() const {
  if (_levels.empty()) return nullptr;
  Value entry = toValue(_levels.back());
  pack();
  entry.set("levelData", _packedLevelData);
  return entry;
}

std::string MovesLog::packLevelData(const Value& levelData) {
  const std::optional<std::string> content = Amf3::write(levelData);
  return content ? Base64::encode(Lzma::compress(*content)) : "";
}

Value MovesLog::unpackLevelData(std::string_view packed) {
  const std::optional<std::string> compressed = Base64::decode(packed);
  const auto content = compressed ? Lzma::uncompress(*compressed, MAX_LEVEL_DATA) : std::nullopt;
  if (!content) return nullptr;
  const Amf3::Result result = Amf3::read(*content);
  return result && result.value.isMap() ? result.value : nullptr;
}

// Playing a log again.

void MovesLog::runLog(const Value& levelLog) {
  _runLog = levelLog;
  _runLogCurrentAction = 0;
}

void MovesLog::clearRunLog() {
  runLog({});
}

}  // namespace ravelo
