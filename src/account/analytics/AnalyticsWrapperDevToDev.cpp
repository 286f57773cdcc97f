#include "account/analytics/AnalyticsWrapperDevToDev.h"

#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "account/products/Product.h"
#include "engine/core/Framework.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"

namespace ravelo {

AnalyticsWrapperDevToDev::AnalyticsWrapperDevToDev()
    : AnalyticsWrapperDevToDevMobile("analytics_web", false) {
  const std::string network(SocialNetwork::SNCODE_FACEBOOK);
  add("start", Value::map({{"user", Settings::USER_AUTH_DATA()["idExternal"]},
                           {"version", network + Versions::getVersion()},
                           {"network", network}}));
}

void AnalyticsWrapperDevToDev::setUserData(const Value& profile) {
  const auto& device = CapabilitiesFW::capabilities();
  const auto properties = Value::map({{"external_id", profile["eid"]},
                                      {"flash_player_version", profile["flashPlayerVersion"]},
                                      {"locale", profile["locale"]},
                                      {"timezone", profile["timezone"]},
                                      {"install_source", profile["ads"]},
                                      {"screen_resolution", profile["screenResolution"]},
                                      {"screen_width", device.screenResolutionX},
                                      {"screen_height", device.screenResolutionY},
                                      {"ab_group", Framework::user().getABGroup("levels")}});
  add("user", Value::map({{"level", profile["level"]}, {"properties", properties}}));
  addAndFlush("session_start", Value::map());
}

void AnalyticsWrapperDevToDev::sendStartLevel(const LevelRecord& level) {
  add("progression_start", Value::map({{"location", locationOf(level)}, {"difficulty", 1}}));
}

void AnalyticsWrapperDevToDev::sendAchievedLevel(const LevelRecord& level) {
  const auto& user = Framework::user();
  addAndFlush(
      "level_up",
      Value::map({{"level", level.level},
                  {"balance", Value::map({{"money", user.Money()}, {"boosters", user.PowerUpsCount()}})},
                  {"spent", Value::map({{"buyed_moves", level.buyed_moves},
                                        {"used_boosters", level.used_boosters},
                                        {"try_to_pass", level.try_to_pass}})},
                  {"earned", Value::map({{"star", level.star},
                                         {"score", level.score},
                                         {"so_close", level.so_close},
                                         {"fuuu_factor", fuuuOf(level)}})}}));
}

void AnalyticsWrapperDevToDev::sendSpentCredits(const Product& product) {
  addAndFlush("purchase", Value::map({{"item", product.code},
                                      {"type", product.group},
                                      {"amount", 1},
                                      {"prices", Value::map({{"money", product.priceCoins}})}}));
}

}  // namespace ravelo
