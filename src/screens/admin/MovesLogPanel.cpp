/*
 * Turns pasted text into a moves log and starts it through CheatPanel. run() parses the text,
 * brings a bare list into the form of a whole log, may add the present level's description, and
 * leaves the rest to runLog().
 */
#include "screens/admin/MovesLogPanel.h"

#include "base/Json.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/level/LevelInfo.h"
#include "screens/admin/CheatPanel.h"

namespace ravelo {

namespace {

constexpr double WIDTH = 400, HEIGHT = 300, MARGIN = 10;

}  // namespace

MovesLogPanel::MovesLogPanel()
    : AdminSprite(WIDTH + 2 * MARGIN, HEIGHT + 3 * MARGIN + CheatActionButton::HEIGHT) {
  addBackground();
  _input = addInput({MARGIN, MARGIN}, TextInput::Kind::AREA, WIDTH, HEIGHT);
  const double below = HEIGHT + 2 * MARGIN;
  addButton({(width() - CheatActionButton::WIDTH) / 2, below}, "Run", [this] { run(); });
  _isCurrentLevel = root().addChild(std::make_shared<CheatCheckBox>("Current Level"));
  _isCurrentLevel->setPosition(MARGIN, below + 4);
}

Point MovesLogPanel::placeOn(double stageHeight) const {
  return {(960 - width()) / 2, (stageHeight - height()) / 2};
}

// True means that the trial was handed on, not that it has begun: from within a level, CheatPanel
// goes to the map first. On false, TrialLevel has already told the player why.
bool MovesLogPanel::runLog(const Value& log) {
  const auto trial = TrialLevel::fromLog(log);
  if (!trial) return false;
  CheatPanel::getInstance().start(trial);
  return true;
}

void MovesLogPanel::run() {
  if (_input->text().empty()) return;
  Value log = Json::parse(_input->text());
  if (log.isMissing()) return Debug::warn("MovesLog json parse error!");
  // A bare list becomes a map, because the description below is set under a key.
  if (log.isList()) log = Value::map({{"levelsLog", log}});
  // This replaces a "levelObject" in the log, but a log with "levelData" still plays on its own
  // level, as TrialLevel looks there first.
  if (const LevelInfo* info = GameModelConfig::levelInfo();
      info && GameModelConfig::isLoaded() && _isCurrentLevel->isChecked() && log.isMap())
    log.set("levelObject", info->levelData);
  // After a refusal the panel stays open with its text, ready to be corrected.
  if (runLog(log)) hide();
}

}  // namespace ravelo
