#include "account/server/RodarAdadodUvidere.h"

#include <memory>
#include <string>
#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/levels/LocationList.h"
#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "account/player/UserBoosters.h"
#include "account/server/Application.h"
#include "account/server/LevelReport.h"
#include "account/wheel/WheelController.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "match3/level/GameFieldData.h"
#include "match3/modes/GameModeBase.h"

namespace ravelo {

namespace {

void takeAccount(const Value& answer) {
  CommonVariables::MainApp().accept(answer);
}

auto acceptOrTell(std::string_view refusal, std::function<void()> whenRefused = {}) {
  return [refusal, whenRefused = std::move(whenRefused)](const Value& answer) {
    if (!CommonVariables::MainApp().accept(answer)) Message::showError(refusal, "oops", "OK", whenRefused);
  };
}

// The player's furthest level was won: the next one opens.
void openNextLevel(int level) {
  const auto& map = LocationList::getInstance();
  if (!map.validatePlayLevel(level + 1)) return;
  auto& user = Framework::user();
  user.setLevel(level + 1);
  user.lastLevelwasWon = true;
  user.anotherWorld = map.isLevelsInDifferentWorlds(level, level + 1);
}

}  // namespace

RodarAdadodUvidere& RodarAdadodUvidere::instance() {
  return Run::get<RodarAdadodUvidere>();
}

// Levels.

void RodarAdadodUvidere::newGame(int level, std::function<void()> whenRefused) {
  if (GameModelConfig::isTestLevel()) return;
  Userlevels::startLevel(level);
  Lives::instance().take();
  CommonVariables::MainApp().callLobby("new_game", Value::map({{"level", level}, {"isLevelRequest", true}}),
                                       acceptOrTell("level_not_started", std::move(whenRefused)));
  AnalyticsManager::sendStartLevel(Userlevels::getLevelById(level));
}

void RodarAdadodUvidere::endGame(int level, int score, int star, int success, bool surrender) {
  if (GameModelConfig::isTestLevel() || !GameModelConfig::isLoaded()) return;
  const auto& mode = *GameModelConfig::gameMode();
  const auto& board = *GameModelConfig::gdata();
  const int so_close = mode.isSoClose();
  const int used_boosters = board.getUsedBoostersCount(), buyed_moves = board.getBuyedMovesCount();
  if (success)
    Userlevels::winLevel(level, score, star, so_close, used_boosters, buyed_moves);
  else
    Userlevels::loseLevel(level, so_close, used_boosters, buyed_moves);

  auto& user = Framework::user();
  const auto record = Userlevels::getLevelById(level);
  user.total_moves = user.total_moves() + static_cast<unsigned>(mode.steps());
  user.isAnotherLvl = level != user.Level();
  if (!user.isAnotherLvl() && success) {
    openNextLevel(level);
    AnalyticsManager::sendAchievedLevel(record);
  }
  if (success)
    AnalyticsManager::sendWinLevel(record);
  else
    AnalyticsManager::sendLoseLevel(record, surrender);

  CommonVariables::MainApp().callLobby(
      "end_game",
      Value::map({{"level", level},
                  {"score", score},
                  {"star", star},
                  {"success", success},
                  {"so_close", so_close},
                  {"used_boosters", used_boosters},
                  {"buyed_moves", buyed_moves},
                  {"used_moves", mode.steps()},
                  {"roundStatData", LevelReport::pack(level, score, star, success, surrender)}}),
      acceptOrTell("level_not_counted", [] {
        Framework::user().lastLevelwasWon = false;  // the map has no new level to show
        Framework::user().anotherWorld = false;
      }));
}

// For coins.

void RodarAdadodUvidere::buyBooster(std::string_view code, Shop::WhenDone whenDone) {
  Shop::instance().buy(code, std::move(whenDone));
}
void RodarAdadodUvidere::buyLife(Shop::WhenDone whenDone) {
  Shop::instance().buy("life", std::move(whenDone));
}
void RodarAdadodUvidere::buyPackItem(std::string_view type, std::string_view, Shop::WhenDone whenDone) {
  Shop::instance().buy(type, std::move(whenDone));
}

// What the player owns and may win.

void RodarAdadodUvidere::decreaseBoosterCount(std::string_view code) {
  const auto booster = UserBoosters::getUserBoosterByName(code);
  if (!booster) return;
  CommonVariables::MainApp().callLobby("decrease_booster", Value::map({{"booster_id", code}}), takeAccount);
  AnalyticsManager::sendUseBooster(*booster);
}

void RodarAdadodUvidere::stopWheel() {
  WheelController::instance().stop();
}

void RodarAdadodUvidere::infoWheel() {
  CommonVariables::MainApp().callLobby(
      "info_wheel", {}, [](const Value& answer) { WheelController::instance().setWheelInfo(answer); });
}

void RodarAdadodUvidere::getShareBonus() {
  CommonVariables::MainApp().callLobby(
      "get_share_bonus", Value::map({{"reward_name", Settings::getSetting("SHARE_BONUS_REWARD_NAME")}}),
      takeAccount);
}

}  // namespace ravelo
