/*
 * Gives whoever passes isAllowed() a column of keys that start trial levels and act on the running
 * one. Text from a file and text from the level editor meet in startLevelFromLC(), which parses
 * it, makes a TrialLevel of it and passes that to start(). start() installs the trial at once when
 * no level runs; otherwise it goes to the map first and tries again later. Keys that need a board
 * are wrapped in inLevel(), so they can be pressed at any time.
 */
#include "screens/admin/CheatPanel.h"

#include <string>

#include "account/player/FwUser.h"
#include "base/Date.h"
#include "base/Json.h"
#include "board/scene/BubbleMain.h"
#include "board/view/FieldOverlays.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/core/Run.h"
#include "engine/events/GameState.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/SettingsMobile.h"
#include "match3/log/MovesLog.h"
#include "platform/loop/Device.h"
#include "platform/native/Clipboard.h"
#include "platform/native/LocalDoor.h"
#include "screens/Lobby.h"
#include "screens/admin/DebugKeys.h"
#include "screens/admin/LevelFiles.h"
#include "screens/admin/MovesLogPanel.h"
#include "screens/admin/SmallPanels.h"
#include "screens/game/GameField.h"

namespace ravelo {

namespace {

constexpr double FROM_RIGHT = 180, FIRST_ACTION = 40, STEP = 27;
constexpr int WAY_TO_THE_MAP = 3000;  // milliseconds

// Either is enough: a nonzero Admin(), or a mobile build in a mode other than PRODUCTION. Off
// mobile the mode counts for nothing.
bool isAllowed() {
  const bool isTestBuild = Settings::MOBILE() && SettingsMobile::MODE() != "PRODUCTION";
  return Framework::user().Admin() != 0 || isTestBuild;
}

bool isInLevel() {
  const auto* model = GameFacade::model();
  return model && model->state() == GameState::GAME;
}

// What needs a running level does nothing without one.
template <class Action>
auto inLevel(Action action) {
  // The test runs at each press, not when the key is made, so one key serves every level that
  // comes and goes. The scene is checked for null apart from the model's state.
  return [action] {
    if (BubbleMain* scene = isInLevel() ? GameField::getInstance().scene() : nullptr) action(*scene);
  };
}

}  // namespace

// The height has room for eleven actions: 40 + 11 * 27 = 337, the last one starting at 310. The
// factor has to follow the number of rows in the table.
CheatPanel::CheatPanel() : AdminSprite(CheatActionButton::WIDTH, FIRST_ACTION + 11 * STEP) {
  // The label stays empty until open(false) below sets it, and each press asks for the opposite of
  // the present state.
  _toggle = addButton({0, 0}, "", [this] { open(_closed); });
  struct Row {
    std::string_view label;
    std::function<void()> action;
  };
  const Row rows[] = {
      {"PP", [] { PlayerPanel::getInstance().toggle(); }},
      {"RunLog", [] { MovesLogPanel::getInstance().toggle(); }},
      {"ShowPath", inLevel([](BubbleMain& scene) {
         FieldOverlays& overlays = scene.views().overlays();
         overlays.isPathFinderVisible() ? overlays.hidePathFinder() : overlays.showPathFinder();
       })},
      {"SpGrid", inLevel([](BubbleMain& scene) {
         FieldOverlays& overlays = scene.views().overlays();
         overlays.isSpawnGridVisible() ? overlays.hideSpawnGrid() : overlays.showSpawnGrid();
       })},
      {"Grid", inLevel([](BubbleMain& scene) {
         FieldOverlays& overlays = scene.views().overlays();
         overlays.isGridVisible() ? overlays.hideGrid() : overlays.showGrid();
       })},
      {"MovLog", [this] { saveMovesLog(); }},
      {"Seed", [] { RandomSeedPanel::getInstance().toggle(); }},
      {"OpenLvl", [] { OpenLevel::getInstance().toggle(); }},
      {"0Move", inLevel([](BubbleMain& scene) { scene.setMovesTo(1); })},
      {"Test", [this] { onTest(); }},
      {"Win", inLevel([](BubbleMain& scene) { scene.makeWin(); })},
  };
  // The number of keys made so far gives the next one its place: the first lies at 40, the second
  // at 67.
  for (const Row& row : rows)
    _actions.push_back(
        addButton({0, FIRST_ACTION + STEP * static_cast<double>(_actions.size())}, row.label, row.action));
  open(false);

  // The panel owns the door, so the bare this in the callback goes away together with it.
  _editor = std::make_unique<LocalDoor>(Run::device(), "_M3LevelEditorTestReceiver", LevelFiles::LARGEST,
                                        [this](const std::string& json) { startLevelFromLC(json); });
  if (_editor->isTaken()) Debug::log("BubbleMain::createLC - another instance of game started!");
}

// Defined here because the header only declares LocalDoor, and unique_ptr needs the whole type to
// delete it.
CheatPanel::~CheatPanel() = default;

void CheatPanel::offer() {
  if (!isAllowed()) return;
  getInstance().show();
  // This call also attaches the keyboard listener for the other chords of DebugKeys, so it stands
  // behind the check.
  DebugKeys::addSercertKeyEvent([] { copyTextToClipboard(Debug::getAllLog("\n")); });
}

Point CheatPanel::placeOn(double) const {
  return {960 - FROM_RIGHT, 0};
}

void CheatPanel::open(bool isOpen) {
  _closed = !isOpen;
  _toggle->setText(isOpen ? "Close" : "Open");
  for (const auto& action : _actions)
    action->setVisible(isOpen);
}

void CheatPanel::onTest() {
  LevelFiles::open(alive([this](const std::string&, const std::string& text) { startLevelFromLC(text); }));
}

void CheatPanel::startLevelFromLC(std::string_view json) {
  // parse() has already told the player about bad text, so a missing value just ends here.
  const Value level = LevelFiles::parse(json);
  if (!level.isMissing()) start(TrialLevel::fromLevel(level));
}

void CheatPanel::start(const std::optional<TrialLevel>& trial) {
  if (!trial) return;
  // The trial is copied into the timer's callback, since the caller's may be gone by then. After 3
  // seconds start() asks again whether a level runs, and if it still does, another 3 seconds pass.
  if (isInLevel()) {
    Lobby::getInstance().showWithLoader();
    Run::device().timers().callAfter(WAY_TO_THE_MAP, alive([this, trial] { start(trial); }));
    return;
  }
  trial->install();
  Lobby::getInstance().hideLobby();
}

void CheatPanel::saveMovesLog() {
  // Written once for both uses: the clipboard has the log even when no file is chosen.
  const std::string log = Json::write(GameModelConfig::movesLog().log());
  copyTextToClipboard(log);
  const auto now = static_cast<double>(Run::device().clock().unixMilliseconds());
  // The name holds the day but no time, so two logs of one day are offered the same name.
  LevelFiles::save("MovesLog_" + Date::format(now, "EEE MMM d yyyy") + ".txt", log);
}

}  // namespace ravelo
