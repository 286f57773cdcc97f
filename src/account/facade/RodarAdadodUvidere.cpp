#include "account/facade/RodarAdadodUvidere.h"

#include <utility>

#include "account/boosters/UserBoosters.h"
#include "account/levels/LevelPlay.h"
#include "account/server/Application.h"
#include "account/wheel/WheelController.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/settings/Settings.h"

namespace ravelo {

RodarAdadodUvidere& RodarAdadodUvidere::instance() {
  return Run::get<RodarAdadodUvidere>();
}

void RodarAdadodUvidere::newGame(int level, std::function<void()> whenRefused) {
  LevelPlay::begin(level, std::move(whenRefused));
}
void RodarAdadodUvidere::endGame(int level, int score, int star, int success, bool surrender,
                                 Match3Logic* ended) {
  if (!GameModelConfig::isLoaded()) return;
  LevelPlay::end(level, score, star, success, surrender, ended ? *ended : *GameModelConfig::logic());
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
