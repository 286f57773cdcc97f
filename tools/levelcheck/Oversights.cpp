#include "levelcheck/Oversights.h"

#include <algorithm>
#include <string_view>

#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelDrawing.h"
#include "server/Content.h"

namespace ravelo {
namespace {

class Oversights {
 public:
  explicit Oversights(const Value& level) : _level(level) {}

  std::vector<std::string> find() {
    for (const std::string& key : LevelConfigFactory::unreadKeys(LevelDrawing::toLevel(_level)))
      say("nothing reads \"" + key + "\" in a level with this goal");
    if (!(_level["movesLimit"].toNumber() >= 1)) say("\"movesLimit\" is at least 1");
    checkStars();
    for (const auto* key : {"maxNumberOfTargets", "maxNumberOfFakes", "targetCount"})
      checkCount(_level, key);
    checkGoal();
    return std::move(_found);
  }

 private:
  void say(std::string oversight) { _found.push_back(std::move(oversight)); }

  void checkCount(const Value& holder, std::string_view key) {
    if (holder[key].toNumber() < 0) say("\"" + std::string(key) + "\" is below 0");
  }

  void checkStars() {
    const auto scores = _level["starPoints"].items();
    const auto isNoHigher = [](const Value& one, const Value& next) {
      return next.toNumber() <= one.toNumber();
    };
    if (std::ranges::adjacent_find(scores, isNoHigher) != scores.end())
      say("each score of \"starPoints\" is higher than the one before");
  }

  void checkGoal() {
    Match3EventDispatcher nobodyHears;
    const auto config = LevelConfigFactory::createFromObject(LevelDrawing::toLevel(_level), nobodyHears);
    if (!config) return;  // the reader tells why
    const LevelVariantsConfig& goal = config->levelVariant;
    if (goal.type == LevelType::COLLECTOR) {
      const Value& targets = _level["collectorTargets"];
      if (targets.size() == 0) return say("\"collectorTargets\" is missing");
      for (const Value& target : targets.items())
        checkCount(target, "count");
      for (const CollectorTarget& target : goal.collectorTargets)
        if (target.count > 0) expectColor(*config, target.code);
    }
    if (goal.type == LevelType::BATTLE)
      for (const auto& side : {goal.leftTargets, goal.rightTargets})
        for (const int code : side)
          expectColor(*config, code);
  }

  // A colour comes in, or lies on the board from the start.
  void expectColor(const LevelConfig& config, int code) {
    const ItemColor color = colorByCode(code);
    if (color == ItemColor::NONE) return;
    const auto brings = [&](const SpawnPointData& point) {
      return point.colors.empty() || std::ranges::find(point.colors, color) != point.colors.end();
    };
    const bool isInPlay = idOf(color) <= config.numberOfItemColors &&
                          config.colorWeights[static_cast<std::size_t>(idOf(color))] > 0;
    if (isInPlay && std::ranges::any_of(config.spawnPoints, brings)) return;
    for (const auto& row : config.tileMap)
      for (const auto& cell : row)
        if (std::ranges::find(cell, code) != cell.end()) return;
    say("the goal wants " + std::string(nameOf(color)) + ", which never comes");
  }

  const Value& _level;
  std::vector<std::string> _found;
};

}  // namespace

std::vector<std::string> oversightsOf(const std::filesystem::path& file) {
  const Value level = Content::readJson(file);
  return Oversights(level.has("settings") ? level["settings"] : level).find();
}

}  // namespace ravelo
