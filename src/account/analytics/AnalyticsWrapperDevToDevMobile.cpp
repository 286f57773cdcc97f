#include "account/analytics/AnalyticsWrapperDevToDevMobile.h"

#include <cmath>
#include <string>
#include <string_view>

#include "account/analytics/AnalyticsClient.h"
#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/level/GameModelConfig.h"
#include "engine/transport/Http.h"
#include "match3/level/GameFieldData.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// What the running level has cost.
Value spent() {
  const auto* board = GameModelConfig::gdata();
  return Value::map({{"buyed_moves", board ? board->getBuyedMovesCount() : 0},
                     {"used_boosters", board ? board->getUsedBoostersCount() : 0}});
}

}  // namespace

void AnalyticsWrapperDevToDevMobile::add(std::string_view kind, const Value& content) const {
  AnalyticsClient::instance().add(_service, kind, content);
}
void AnalyticsWrapperDevToDevMobile::addAndFlush(std::string_view kind, const Value& content) const {
  add(kind, content);
  AnalyticsClient::instance().flush();
}
void AnalyticsWrapperDevToDevMobile::event(std::string_view name, const Value& parameters) const {
  add("event", Value::map({{"name", name}, {"parameters", parameters}}));
}

std::string AnalyticsWrapperDevToDevMobile::locationOf(const LevelRecord& level) {
  return "L" + std::to_string(level.level) + "_" + level.version;
}

int AnalyticsWrapperDevToDevMobile::fuuuOf(const LevelRecord& level) {
  return level.so_close == 0 ? 0 : level.try_to_pass * 100 / level.so_close;
}

// The player.

void AnalyticsWrapperDevToDevMobile::setUserData(const Value& profile) {
  addAndFlush("user", Value::map({{"id", profile["eid"]}, {"level", profile["level"]}}));
}

// An installation goes out under the same name as the end of the first session.
void AnalyticsWrapperDevToDevMobile::sendInstallComplete(const Value& profile) {
  const auto& device = CapabilitiesFW::capabilities();
  event("first_session_complete", Value::map({{"load_time", Run::device().clock().milliseconds() / 1000},
                                              {"screen_width", device.screenResolutionX},
                                              {"screen_height", device.screenResolutionY},
                                              {"timezone", profile["timezone"]},
                                              {"screen_resolution", profile["screenResolution"].toText()},
                                              {"locale", profile["locale"].toText()},
                                              {"external_id", profile["eid"].toText()},
                                              {"install_source", profile["ads"].toText()},
                                              {"ab_group", Framework::user().getABGroup("levels")}}));
}

void AnalyticsWrapperDevToDevMobile::sendFirstLoadComplete(int seconds) {
  event("first_load_complete", Value::map({{"load_time", seconds}}));
}

void AnalyticsWrapperDevToDevMobile::sendFirstSessionComplete(double minutes) {
  auto& user = Framework::user();
  event("first_session_complete", Value::map({{"level", user.LastLevel()},
                                              {"play_time", minutes},
                                              {"total_moves", user.total_moves()},
                                              {"money", user.Money()},
                                              {"boosters", user.PowerUpsCount()},
                                              {"ab_group", user.getABGroup("levels")}}));
}

// Levels.

void AnalyticsWrapperDevToDevMobile::sendStartLevel(const LevelRecord& level) {
  const auto location = locationOf(level);
  add("progression_start", Value::map({{"location", location}, {"source", location}, {"difficulty", 1}}));
}

void AnalyticsWrapperDevToDevMobile::sendOutOfMoves(const LevelRecord& level, const FailData& fail,
                                                    int preFailCount) {
  const auto* board = GameModelConfig::gdata();
  event("out_of_moves", Value::map({{"level", Framework::user().LastLevel()},
                                    {"version", level.version},
                                    {"use_player_help", board && board->isLoser ? 1 : 0},
                                    {"buyed_moves", preFailCount - 1},
                                    {"so_close", fail.soClose ? 1 : 0},
                                    {"percent", std::trunc(fail.procentCollect * 100) / 100}}));
}

void AnalyticsWrapperDevToDevMobile::sendAchievedLevel(const LevelRecord& level) {
  const auto& user = Framework::user();
  addAndFlush("level_up", Value::map({{"level", level.level},
                                      {"resources", Value::map({{"money", user.Money()},
                                                                {"boosters", user.PowerUpsCount()},
                                                                {"lives", user.Life()},
                                                                {"fuuu_factor", fuuuOf(level)}})}}));
}

void AnalyticsWrapperDevToDevMobile::sendWinLevel(const LevelRecord& level) {
  addAndFlush("progression_end",
              Value::map({{"location", locationOf(level)},
                          {"success", true},
                          {"spent", spent()},
                          {"earned", Value::map({{"star", level.star}, {"score", level.score}})}}));
}

void AnalyticsWrapperDevToDevMobile::sendLoseLevel(const LevelRecord& level, const FailData& fail, bool) {
  auto earned = Value::map({{"percent", fail.procentCollect * 100}});
  if (fail.soClose) earned.set("so_close", 1);
  auto end = Value::map({{"location", locationOf(level)}, {"spent", spent()}, {"earned", earned}});
  if (_tellsLosses) end.set("success", false);
  addAndFlush("progression_end", end);
}

// What was bought.

void AnalyticsWrapperDevToDevMobile::sendBuyDone(const Product& product) {
  addAndFlush("payment", Value::map({{"transaction", Http::newMark()},
                                     {"price", product.price()},
                                     {"product", product.code},
                                     {"currency", product.currency()}}));
}

void AnalyticsWrapperDevToDevMobile::sendSpentCredits(const Product& product) {
  addAndFlush("purchase", Value::map({{"item", product.code},
                                      {"type", product.group},
                                      {"amount", 1},
                                      {"price", product.priceCoins},
                                      {"currency", "money"}}));
}

}  // namespace ravelo
