#include "account/analytics/AnalyticsWrapperFB.h"

#include <cmath>
#include <string>

#include "account/page/FacebookJS.h"
#include "account/player/FwUser.h"
#include "account/player/FwUserItem.h"
#include "account/products/Product.h"
#include "base/Md5.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/level/GameModelConfig.h"
#include "match3/level/GameFieldData.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

FwUser& user() {
  return Framework::user();
}

std::string twoDecimals(double share) {
  return Text::fixed(std::isfinite(share) ? share : 0, 2);
}

// How many tries it took for each one that nearly succeeded.
Value fuuuFactor(const LevelRecord& level) {
  if (level.so_close == 0) return 0;
  return twoDecimals(static_cast<double>(level.try_to_pass) / level.so_close);
}

// What many events tell.

Value levelOf(const LevelRecord& level) {
  return Value::map(
      {{"fb_level", level.level}, {"version", level.version}, {"ab_group", user().abGroupLevels()}});
}

Value presence() {
  return Value::map({{"lives", user().Life()}, {"days_in_game", user().daysInGame()}});
}

Value account() {
  return Value::map({{"ab_group", user().abGroupLevels()},
                     {"total_moves", user().total_moves()},
                     {"cohort", user().cohort()},
                     {"money", user().Money()},
                     {"boosters", user().PowerUpsCount()}});
}

Value contentOf(const Product& product) {
  return Value::map({{"fb_content_type", product.group}, {"fb_content_id", product.code}});
}

// The level that is running.
Value board() {
  const auto* board = GameModelConfig::gdata();
  return Value::map({{"use_player_help", board && board->isLoser ? 1 : 0},
                     {"buyed_moves", board ? board->getBuyedMovesCount() : 0},
                     {"used_boosters", board ? board->getUsedBoostersCount() : 0}});
}

Value nearness(const FailData& fail) {
  return Value::map({{"so_close", fail.soClose ? 1 : 0},
                     {"total", fail.total},
                     {"collect", fail.countCollect},
                     {"percent", twoDecimals(fail.procentCollect)}});
}

}  // namespace

// Where two parts name one parameter, the later one counts.
void AnalyticsWrapperFB::tell(std::string_view eventName, const Value& valueToSum,
                              std::initializer_list<Value> parameters) {
  auto event = Value::map({{EVENT_NAME, eventName}, {VALUE_TO_SUM, valueToSum}});
  for (const Value& part : parameters)
    for (const auto& [name, value] : part.entries())
      event.set(name, value);
  send(event);
}

void AnalyticsWrapperFB::send(const Value& event) {
  FacebookJS::getInstance().request("sendEvent", event);
}

// The player.

std::string AnalyticsWrapperFB::idOf(const Value& player) {
  const auto id = player.toText();
  return id.ends_with(FwUserConsts::GUEST_NETWORK) ? md5(id) : id;
}

void AnalyticsWrapperFB::sendInstallComplete(const Value& profile) {
  const auto& device = CapabilitiesFW::capabilities();
  tell("install_complete", 1,
       {Value::map({{"external_id", idOf(profile["eid"])},
                    {"flash_player_version", profile["flashPlayerVersion"]},
                    {"operation_system", profile["operationSystem"]},
                    {"app_version", profile["version"]},
                    {"locale", profile["locale"]},
                    {"timezone", profile["timezone"]},
                    {"install_source", profile["ads"]},
                    {"screen_resolution", profile["screenResolution"]},
                    {"screen_width", device.screenResolutionX},
                    {"screen_height", device.screenResolutionY},
                    {"load_time", Run::device().clock().milliseconds() / 1000},
                    {"ab_group", user().abGroupLevels()}})});
}

void AnalyticsWrapperFB::sendFirstLoadComplete(int seconds) {
  tell("first_load_complete", seconds,
       {Value::map({{"external_id", idOf(user().ExternalID())},
                    {"load_time", seconds},
                    {"ab_group", user().abGroupLevels()}})});
}

void AnalyticsWrapperFB::sendFirstSessionComplete(double minutes) {
  const auto session = Value::map(
      {{"external_id", idOf(user().ExternalID())}, {"play_time", minutes}, {"fb_level", user().Level()}});
  tell("first_session_complete", minutes, {session, account()});
  tell("first_session_by_level", user().Level(), {session, account()});
}

// Levels.

void AnalyticsWrapperFB::sendStartLevel(const LevelRecord& level) {
  const auto state = Value::map({{"use_player_help", board()["use_player_help"]},
                                 {"complete", level.complete ? 1 : 0},
                                 {"money", user().Money()},
                                 {"boosters", user().PowerUpsCount()}});
  tell("start_level", 1, {levelOf(level), state, presence()});
}

void AnalyticsWrapperFB::sendOutOfMoves(const LevelRecord& level, const FailData& fail, int preFailCount) {
  const auto state = Value::map({{"fb_level", user().LastLevel()},
                                 {"complete", level.complete ? 1 : 0},
                                 {"repeat", level.repeat},
                                 {"buyed_moves", preFailCount - 1}});
  tell("out_of_moves", 1, {levelOf(level), board(), state, nearness(fail), presence()});
  if (preFailCount > 1) return;
  const auto* mode = GameModelConfig::gameMode();
  tell("fu_factor", twoDecimals(mode ? mode->targetPercent() : 0), {levelOf(level)});
}

void AnalyticsWrapperFB::sendAchievedLevel(const LevelRecord& level) {
  const auto result = Value::map({{"use_player_help", board()["use_player_help"]},
                                  {"buyed_moves", level.buyed_moves},
                                  {"used_boosters", level.used_boosters},
                                  {"so_close", level.so_close},
                                  {"try_to_pass", level.try_to_pass},
                                  {"fuuu_factor", fuuuFactor(level)},
                                  {"star", level.star},
                                  {"score", level.score}});
  tell("fb_mobile_level_achieved", level.try_to_pass, {levelOf(level), result, presence()});
  tell("lives_per_level", level.try_to_pass, {levelOf(level)});
}

void AnalyticsWrapperFB::sendWinLevel(const LevelRecord& level) {
  const auto result = Value::map({{"complete", level.complete ? 1 : 0},
                                  {"repeat", level.repeat},
                                  {"star", level.star},
                                  {"score", level.score}});
  tell("win_level", 1, {levelOf(level), board(), result, presence()});
}

void AnalyticsWrapperFB::sendLoseLevel(const LevelRecord& level, const FailData& fail, bool surrender) {
  const auto result = Value::map(
      {{"complete", level.complete ? 1 : 0}, {"repeat", level.repeat}, {"surrender", surrender ? 1 : 0}});
  tell("lose_level", 1, {levelOf(level), board(), result, nearness(fail), presence()});
}

// What was bought and used.

void AnalyticsWrapperFB::sendBuyDone(const Product& product) {
  const auto price = Value::map({{"fb_currency", product.currency()},
                                 {"price", product.price()},
                                 {"price_usd", product.priceUSD()},
                                 {"fb_level", user().Level()}});
  tell("buy_done", product.price(), {contentOf(product), price, account(), presence()});
}

void AnalyticsWrapperFB::sendSpentCredits(const Product& product) {
  const auto price = Value::map({{"price", product.priceCoins}, {"fb_level", user().Level()}});
  tell("fb_mobile_spent_credits", product.priceCoins, {contentOf(product), price, account(), presence()});
}

void AnalyticsWrapperFB::sendUseBooster(const FwUserItem& booster) {
  const auto* running = GameModelConfig::levelInfo();
  const int level = running ? running->level : user().Level();
  const auto use = Value::map({{"fb_content_type", booster.type},
                               {"fb_content_id", booster.subcode},
                               {"fb_level", level},
                               {"version", running ? running->version : LevelRecord::versionOf(level)}});
  tell("use_booster", 1, {use, account(), presence()});
}

}  // namespace ravelo
