/*
 * Holds the run's configuration in one map, and beside it, as plain members, the flags, the scene
 * size and the account records. The constructor fills the map from the built-in configuration;
 * addConfiguration and setSetting write over it later, and init brings in the start parameters.
 * Named getters read the map silently, or hand out references to members that callers may write
 * through. MOBILE and FLASHVARS have to be set before init, since it reads both.
 */
#include "engine/settings/Settings.h"

#include <utility>

#include "base/MathUtils.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/storage/SharedObjectManager.h"
#include "platform/assets/AssetManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// Start parameters and the settings that they become.
constexpr std::pair<std::string_view, std::string_view> START_PARAMETERS[] = {
    {"serverForInitialData", "SERVER_FOR_INITIAL_DATA"},
    {"language", "LANGUAGE"},
    {"suppress_cache", "SUPPRESS_CACHE"},
    {"network", "NETWORK"},
    {"APP_NAME", "APP_NAME"},
    {"app_width", "APP_WIDTH"},
    {"app_height", "APP_HEIGHT"},
    {"FEED_WITH_IMAGE", "FEED_WITH_IMAGE"},
    {"USE_STORIES_FOR_FEED", "USE_STORIES_FOR_FEED"},
    {"MIN_LEVEL_FOR_CHECK_INVITES", "MIN_LEVEL_FOR_CHECK_INVITES"},
    {"INVITE_FRIEND_BONUS", "INVITE_FRIEND_BONUS"},
    {"SHARE_BONUS_REWARD_NAME", "SHARE_BONUS_REWARD_NAME"},
    {"SHARE_BONUS_LEVEL", "SHARE_BONUS_LEVEL"},
    {"fb_source", "FB_SOURCE"},
    {"flashPlayerVersion", "flashPlayerVersion"},
    {"USER_AB_TESTS", "USER_AB_TESTS"},
    {"ADMIN", "ADMIN"},
    {"MODE", "MODE"},
};

Settings& self() {
  return Run::get<Settings>();
}

// Passes false so that a missing setting causes no warning; the named getters below rely on this.
std::string text(std::string_view name) {
  return Settings::getSetting(name, false).toText();
}

// A page can't know the device. This word of it asks for an id that is drawn once and kept.
constexpr std::string_view DRAWN_DEVICE_ID = "use_shared_object";

std::string drawnDeviceId() {
  // The id is drawn only if the store holds none, and later calls return the stored one. It joins
  // the player's id, the time in milliseconds and a random number without its point: "7", 1000 and
  // 0.25 would give "7_1000025".
  if (!SharedObjectManager::hasData("UDID")) {
    const auto now = Run::device().clock().unixMilliseconds();
    const auto chance = Text::replaceAll(Text::fromNumber(MathUtils::random()), ".", "");
    SharedObjectManager::setData(
        "UDID", Settings::FLASHVARS()["fv_eid"].toText() + "_" + std::to_string(now) + chance);
  }
  return SharedObjectManager::getData("UDID").toText();
}

}  // namespace

Settings::Settings() : _settings(Value::map()) {
  const auto configuration = Framework::assetManager().getObject("game_config").clone();
  // Names go to upper case because the getters ask for them that way, as in text("PNAME").
  for (const auto& [name, value] : configuration.entries())
    _settings.set(Text::toUpper(name), value);
}

Value Settings::getSetting(std::string_view name, bool withDebug) {
  const auto& settings = self()._settings;
  // Asks for the name and not for the value, so a setting that was set to null returns null
  // without a warning.
  if (settings.contains(name)) return settings[name];
  if (withDebug)
    Debug::warn("Settings::getSetting - Requsted setting '" + std::string(name) + "' not found in config!");
  return nullptr;
}

bool Settings::hasSetting(std::string_view name) {
  return self()._settings.contains(name);
}
void Settings::setSetting(std::string_view name, Value value) {
  self()._settings.set(name, std::move(value));
}
Value Settings::getSettings() {
  return self()._settings;
}
// Replaces the whole map and takes the names as they are, unlike addConfiguration, which adds to
// the map and puts names in upper case. The product name that PNAME has kept survives this.
void Settings::setSettings(Value settings) {
  self()._settings = std::move(settings);
}

void Settings::addConfiguration(const Value& configuration) {
  for (const auto& [name, value] : configuration.entries())
    setSetting(Text::toUpper(name), value);
}

std::string Settings::PROTO() {
  return text("PROTO");
}

std::string Settings::PNAME() {
  // An empty name isn't kept, so a call before the configuration has come does no harm: the next
  // one reads the map again. Once there is a name, later changes to the setting have no effect
  // here or in isRavelo.
  auto& name = self()._productName;
  if (name.empty()) name = text("PNAME");
  return name;
}

std::string Settings::PNAME_UCFIRST() {
  return StringUtils::ucfirst(PNAME());
}
std::string Settings::UDID() {
  return text("UDID");
}
std::string Settings::VERSION_SRC() {
  return text("VERSION_SRC");
}
std::string Settings::VERSION_PACK() {
  return text("VERSION_PACK");
}
std::string Settings::VERSION_SOUND() {
  return text("VERSION_SOUND");
}
std::string Settings::VERSION_ETC() {
  return text("VERSION_ETC");
}
int Settings::ADMIN() {
  return getSetting("ADMIN", false).toInt();
}
std::string Settings::MODE() {
  return text("MODE");
}
std::string Settings::NETWORK() {
  // The network of the login goes before the configured one.
  const auto network = USER_AUTH_DATA()["network"].toText();
  return network.empty() ? text("NETWORK") : network;
}
double Settings::APP_WIDTH() {
  return getSetting("APP_WIDTH", false).toNumber();
}
double Settings::APP_HEIGHT() {
  return getSetting("APP_HEIGHT", false).toNumber();
}
Value Settings::USER_AB_TESTS() {
  return getSetting("USER_AB_TESTS", false);
}

std::string Settings::LANGUAGE() {
  const auto language = text("LANGUAGE");
  return language.empty() ? "en" : language;
}

std::string Settings::LANGUAGE_SUFFIX() {
  return "_" + LANGUAGE();
}
std::string Settings::SERVER_FOR_INITIAL_DATA() {
  // Spaces are cut off first, or one at the end would hide a slash that is already there.
  // "host/game " becomes "host/game/", while an empty address stays empty and doesn't turn into
  // "/".
  std::string address(Text::trim(text("SERVER_FOR_INITIAL_DATA")));
  if (!address.empty() && !address.ends_with('/')) address += '/';  // people forget it
  return address;
}
bool Settings::isRavelo() {
  return PNAME() == "ravelo";
}

// This getter and those below return the member itself, so an assignment through them changes it
// for the whole run.
bool& Settings::MOBILE() {
  return self()._mobile;
}
bool& Settings::STANDALONE() {
  return self()._standalone;
}
bool& Settings::FB_ENABLED() {
  return self()._social;
}
bool& Settings::FB_ANE_INITED() {
  return self()._socialReady;
}
bool& Settings::OFFLINE_BEHAVIOUR() {
  return self()._offline;
}
bool& Settings::DISABLE_ANIMATION() {
  return self()._slow;
}
double& Settings::SCENE_WIDTH() {
  return self()._sceneWidth;
}
double& Settings::SCENE_HEIGHT() {
  return self()._sceneHeight;
}
Value& Settings::FLASHVARS() {
  return self()._startParameters;
}
Value& Settings::USER_AUTH_DATA() {
  return self()._userAuthData;
}
Value& Settings::USER_DATA() {
  return self()._userData;
}
Value& Settings::ADDITIONAL_DATA() {
  return self()._additionalData;
}
Value& Settings::GAME_DATA() {
  return self()._gameData;
}
Value& Settings::GAME_TOKENS() {
  return self()._gameTokens;
}

void Settings::init() {
  setSetting("RUNNING_FLASH_VERSION", Framework::getRunningFlashVersion());

  // A reference to the stored record: what is added below is seen by everyone who reads FLASHVARS
  // later.
  auto& parameters = FLASHVARS();
  if (!parameters.isMap()) parameters = Value::map();
  const auto addMissing = [&](std::string_view name, auto read) {
    // read is called only for a missing parameter, so getSetting can't warn about a setting that
    // nobody needs.
    if (!parameters.contains(name)) parameters.set(name, read());
  };
  addMissing("PROTO", [] { return Value(PROTO()); });
  for (const auto* name : {"STATIC_SERVER_SRC", "STATIC_SERVER_SRC_PATH"})
    addMissing(name, [&] { return getSetting(name); });

  // Copies a start parameter into the login record only where that has no value yet, so data from
  // an earlier login wins. The record is made here if there is none.
  const auto addToAuthData = [&](std::string_view name, std::string_view parameter) {
    if (!parameters.contains(parameter)) return;
    auto& authData = USER_AUTH_DATA();
    if (!authData.isMap()) authData = Value::map();
    if (!authData[name].toFlag()) authData.set(name, parameters[parameter]);
  };
  addToAuthData("idExternal", "fv_eid");
  addToAuthData("authKey", "auth_key");
  addToAuthData("network", "network");

  // Start parameters overwrite settings of the configuration: "app_width" replaces APP_WIDTH.
  // Being present is enough, whatever the value; absent ones leave the setting alone.
  for (const auto& [parameter, name] : START_PARAMETERS)
    if (parameters.contains(parameter)) setSetting(name, parameters[parameter]);

  const auto store = MOBILE() ? SettingsMobile::APP_ID_MOBILE() : parameters["APP_ID"].toText();
  // The store has to be opened under its name before the next step, as drawnDeviceId reads and
  // writes it.
  if (!store.empty()) SharedObjectManager::init(store);
  if (parameters["udid"].text() == DRAWN_DEVICE_ID) parameters.set("udid", drawnDeviceId());
  // A start parameter wins, drawn ids included, since those were just written back to it. Without
  // one an earlier UDID setting stays; if there is none either, an empty one is set, so that the
  // setting exists from here on.
  if (parameters.contains("udid"))
    setSetting("UDID", parameters["udid"]);
  else if (!hasSetting("UDID"))
    setSetting("UDID", "");
}

}  // namespace ravelo
