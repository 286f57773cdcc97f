#include "account/facade/RodarAdadodUvidere.h"

#include <string_view>
#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/boosters/UserBoosters.h"
#include "account/levels/LevelReport.h"
#include "account/levels/ShownLevel.h"
#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/wheel/WheelController.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/LocationList.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "match3/level/GameFieldData.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

namespace {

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

// What the server has said before it hears of the level would give the life back. On a device that goes on
// without a server, the own count holds anyway.
void trustOwnCount(bool isTrusted) {
  if (Settings::OFFLINE_BEHAVIOUR()) return;
  auto& user = Framework::user();
  user.useLocalLives = user.useLocalUserLevels = isTrusted;
}

}  // namespace

RodarAdadodUvidere& RodarAdadodUvidere::instance() {
  return Run::get<RodarAdadodUvidere>();
}

void RodarAdadodUvidere::newGame(int level, std::function<void()> whenRefused) {
  if (GameModelConfig::isTestLevel()) return;
  Userlevels::startLevel(level);
  ShownLevel::keep();
  Lives::instance().take();
  trustOwnCount(true);
  CommonVariables::MainApp().callLobby(
      "new_game", Value::map({{"level", level}, {"isLevelRequest", true}}),
      [take = acceptOrTell("level_not_started", std::move(whenRefused))](const Value& answer) {
        trustOwnCount(false);
        take(answer);
      });
  AnalyticsManager::sendStartLevel(Userlevels::getLevelById(level));
}

void RodarAdadodUvidere::endGame(int level, int score, int star, int success, bool surrender,
                                 Match3Logic* ended) {
  if (!GameModelConfig::isLoaded() || GameModelConfig::isTestLevel()) return;
  if (!ended) ended = GameModelConfig::logic();
  const auto& mode = ended->gameMode();
  const auto& board = ended->gdata();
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

  const Value report =
      Value::map({{"level", level},
                  {"score", score},
                  {"star", star},
                  {"success", success},
                  {"so_close", so_close},
                  {"used_boosters", used_boosters},
                  {"buyed_moves", buyed_moves},
                  {"used_moves", mode.steps()},
                  {"roundStatData", LevelReport::pack(level, score, star, success, surrender, *ended)}});
  if (success) Lives::instance().giveBack();
  const auto showNoNewLevel = [] {  // on the map
    Framework::user().lastLevelwasWon = false;
    Framework::user().anotherWorld = false;
  };
  CommonVariables::MainApp().callLobby("end_game", report, acceptOrTell("level_not_counted", showNoNewLevel));
}

void RodarAdadodUvidere::buyBooster(std::string_view code, Shop::WhenDone whenDone) {
  Shop::instance().buy(code, std::move(whenDone));
}
void RodarAdadodUvidere::buyLife(Shop::WhenDone whenDone) {
  Shop::instance().buy("life", std::move(whenDone));
}
void RodarAdadodUvidere::buyPackItem(std::string_view type, std::string_view, Shop::WhenDone whenDone) {
  Shop::instance().buy(type, std::move(whenDone));
}

void RodarAdadodUvidere::decreaseBoosterCount(std::string_view code) {
  UserBoosters::decreaseBoosterCount(code);
}

void RodarAdadodUvidere::stopWheel() {
  WheelController::instance().stop();
}
void RodarAdadodUvidere::infoWheel() {
  WheelController::instance().askForInfo();
}

void RodarAdadodUvidere::getShareBonus() {
  auto& application = CommonVariables::MainApp();
  application.callLobby("get_share_bonus",
                        Value::map({{"reward_name", Settings::getSetting("SHARE_BONUS_REWARD_NAME")}}),
                        [&application](const Value& answer) { application.accept(answer); });
}

}  // namespace ravelo
