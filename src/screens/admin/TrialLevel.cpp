/*
 * Turns outside data into levels that the game's own rules have accepted, and puts one in place as
 * the next to start. fromLevel(), fromLog() and load() all pass through playable(), which tries
 * the description and reports a refusal, so an empty result needs no second message from them.
 * fromLog() adds the moves and the facts of the game that was played. install() then changes
 * shared state: the user's last level, the moves log, the test mark and the "level_0" asset.
 */
#include "screens/admin/TrialLevel.h"

#include <exception>
#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "base/Json.h"
#include "base/Lifetime.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/transport/Http.h"
#include "match3/events/Match3Debug.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelDrawing.h"
#include "match3/log/MovesLog.h"
#include "platform/assets/AssetManager.h"
#include "screens/admin/LevelFiles.h"
#include "screens/admin/SmallPanels.h"

namespace ravelo {

namespace {

constexpr std::size_t MAX_LOADED = 4u << 20;  // bytes

// Takes a bare list, a map with "levelsLog", or a single level, which is returned as it is. Of two
// levels the second is taken; an empty list gives a missing value.
Value lastLevelOf(const Value& log) {
  const Value& levels = log.isList() ? log : log["levelsLog"];
  if (!levels.isList()) return log;
  return levels.size() == 0 ? Value() : levels[levels.size() - 1];
}

// The first source that fits wins: packed "levelData", then "levelObject", then the level table by
// the played level's number.
Value descriptionFor(const Value& log, const Value& played) {
  if (log["levelData"].isText()) return MovesLog::unpackLevelData(log["levelData"].text());
  if (log["levelObject"].isMap()) return log["levelObject"];
  const Value& entry = CommonVariables::Levels()[std::to_string(played["level"].toInt())];
  // Cloned, because setting the version would otherwise change the table that the game itself
  // uses.
  Value level = entry["settings"].isMap() ? entry["settings"].clone() : Value();
  if (level.isMap()) level.set("version", entry["version"]);
  return level;
}

// Why the rules refuse a level: their last word about it.
class Objection : public Lifetime {
 public:
  Objection() {
    GameModelConfig::events().addEventListener<&Objection::onMessage>(Match3EventType::DEBUG_MESSAGE, *this);
  }
  // Stands when the rules refuse a level without an error message.
  std::string text = "This is no level that can be played";

 private:
  void onMessage(const Match3Event& event) {
    const auto* line = event.get<DebugMessage>();
    if (line && line->type == Match3Debug::ERROR_MESSAGE) text = line->message;
  }
};

}  // namespace

std::optional<TrialLevel> TrialLevel::playable(const Value& level) {
  // Has to exist before the rules run, since it learns their reason by listening to events.
  Objection objection;
  try {
    Value described = level.isMap() ? LevelDrawing::toLevel(level) : Value();
    // The configuration made here serves only as the verdict; what the trial keeps is the
    // description. Anything but a map fails this test and goes on to the refusal.
    if (described.isMap() && LevelConfigFactory::createFromObject(described, GameModelConfig::events()))
      return TrialLevel(described);
  } catch (const std::exception& error) {  // of a drawing that makes no sense
    objection.text = std::string("This level can't be read: ") + error.what();
  }
  LevelFiles::refuse(objection.text);
  return std::nullopt;
}

std::optional<TrialLevel> TrialLevel::fromLevel(const Value& level) {
  auto trial = playable(level);
  if (trial) trial->_level.set("repeat", 0);
  return trial;
}

std::optional<TrialLevel> TrialLevel::fromLog(const Value& log) {
  const Value played = lastLevelOf(log);
  auto trial = playable(descriptionFor(log, played));
  if (!trial) return trial;
  trial->_played = played;
  // Set even where the log has no "repeat", while the facts below replace the description's own
  // values only when the log has them.
  trial->_level.set("repeat", played["repeat"].toInt());
  for (const char* fact : {"randomSeed", "complete", "lastLevel", "usePlayerHelp", "startBoosters"})
    if (played.has(fact)) trial->_level.set(fact, played[fact]);
  return trial;
}

void TrialLevel::load(std::string_view address,
                      std::function<void(const std::optional<TrialLevel>&)> whenDone) {
  // An address of another kind gives an empty result without a message.
  if (!address.starts_with("https://") && !address.starts_with("http://")) return whenDone(std::nullopt);
  const auto failed = [whenDone](const Value&) {
    LevelFiles::refuse("The link leads to no game");
    whenDone(std::nullopt);
  };
  const auto complete = [whenDone, failed](const Value& answer) {
    // The answer may come as text or as a value already parsed. Text that is no JSON gives a
    // missing value, which then fails the test for "log".
    const Value reply = answer.isText() ? Json::parse(answer.text(), nullptr, {.size = MAX_LOADED}) : answer;
    if (!reply["log"].isMap()) return failed({});
    Value log = reply["log"].clone();
    // Put where descriptionFor() looks for it; "levelData" inside the log still goes first.
    log.set("levelObject", reply["level"]);
    whenDone(fromLog(log));
  };
  Http::Request(address, {}, complete, {}, failed, failed, {.isStranger = true});
}

// Changes nothing in the trial: the asset gets a clone, so the same trial can be installed again.
void TrialLevel::install() const {
  if (!_played.isMissing()) PlayerPanel::getInstance().show();
  auto& user = Framework::user();
  user.setLastLevel(user.Level());
  // Called in either case; for a level played by hand there are no moves to pass.
  GameModelConfig::movesLog().runLog(_played);
  GameModelConfig::isTestLevel() = true;
  Framework::assetManager().addAsset("level_0", _level.clone());  // Userlevels stamps it
}

}  // namespace ravelo
