#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// The configuration of the run: one map from names to values, filled by the built-in configuration, the
// start-up and the setup server's answers, and read by everybody.
class Settings {
 public:
  Settings();

  // The map. Names are case-sensitive; the setup server's arrive in upper case.
  // A missing setting reads as null, with a warning in the log unless the reader asks for silence.
  static Value getSetting(std::string_view name, bool withDebug = true);
  static bool hasSetting(std::string_view name);  // whatever its value
  static void setSetting(std::string_view name, Value value);
  static Value getSettings();
  static void setSettings(Value settings);
  // Takes over a whole configuration as the setup server sends it.
  static void addConfiguration(const Value& configuration);

  // Settings that many ask for. None of these warns.
  static std::string PROTO();
  static std::string PNAME();          // keeps its first value, like the next
  static std::string PNAME_UCFIRST();  // "Ravelo"
  static std::string UDID();
  static std::string VERSION_SRC();
  static std::string VERSION_PACK();
  static std::string VERSION_SOUND();
  static std::string VERSION_ETC();
  static int ADMIN();
  static std::string MODE();     // "PRODUCTION", "DEVELOP" or "LOCAL"
  static std::string NETWORK();  // of whoever plays; a configuration names it only until he has logged in
  static double APP_WIDTH();
  static double APP_HEIGHT();
  static Value USER_AB_TESTS();
  static std::string LANGUAGE();  // "en" unless set
  static std::string LANGUAGE_SUFFIX();
  static std::string SERVER_FOR_INITIAL_DATA();
  static bool isRavelo();

  // What kind of run this is. Written as they are read: Settings::MOBILE() = true.
  static bool& MOBILE();
  static bool& STANDALONE();  // the desktop build
  static bool& FB_ENABLED();  // the device has a social network: players can log in
  static bool& FB_ANE_INITED();
  static bool& OFFLINE_BEHAVIOUR();  // the game goes on when it can't reach its server
  static bool& DISABLE_ANIMATION();  // a slow device

  // The scene: the design area fitted to the screen's ratio. All layouts use its units.
  static double& SCENE_WIDTH();
  static double& SCENE_HEIGHT();
  static constexpr double FRAMERATE = 30;
  static constexpr double MIN_SCREEN_ASPECT_RATIO = 1.33;
  static constexpr double MAX_SCREEN_ASPECT_RATIO = 2.17;
  static constexpr double TARGET_SCREEN_ASPECT_RATIO = 1.7777777777777777;

  // Records that travel between the start-up, the servers and the player's account. Null until they come.
  static Value& FLASHVARS();       // start parameters
  static Value& USER_AUTH_DATA();  // who plays: see Login
  static Value& USER_DATA();
  static Value& ADDITIONAL_DATA();
  static Value& GAME_DATA();
  static Value& GAME_TOKENS();

  // Takes the start parameters over into the map.
  static void init();

  // What comes from the setup server (SetupLoader) stands here. How that went is raised on the framework bus.
  static constexpr std::string_view EVENT_SETTINGS_LOADED = "Settings::EVENT_SETTINGS_LOADED";
  static constexpr std::string_view EVENT_SETTINGS_LOAD_ERROR = "Settings::EVENT_SETTINGS_LOAD_ERROR";
  static constexpr std::string_view EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL =
      "Settings::EVENT_SETTINGS_DATA_LOAD_ERROR_FATAL";
  static constexpr std::string_view EVENT_USER_DATA_LOADED = "Settings::EVENT_USER_DATA_LOADED";
  static constexpr std::string_view EVENT_USER_DATA_LOAD_ERROR = "Settings::EVENT_USER_DATA_LOAD_ERROR";
  static constexpr std::string_view EVENT_USER_DATA_LOAD_ERROR_FATAL =
      "Settings::EVENT_USER_DATA_LOAD_ERROR_FATAL";
  static constexpr std::string_view EVENT_USER_AUTH_DATA_LOADED = "Settings::EVENT_USER_AUTH_DATA_LOADED";
  static constexpr std::string_view EVENT_USER_AUTH_DATA_LOAD_ERROR =
      "Settings::EVENT_USER_AUTH_DATA_LOAD_ERROR";
  static constexpr std::string_view EVENT_USER_AUTH_DATA_LOAD_ERROR_FATAL =
      "Settings::EVENT_USER_AUTH_DATA_LOAD_ERROR_FATAL";

 private:
  Value _settings;
  std::string _productName;
  bool _mobile = false, _standalone = false, _social = false, _socialReady = false, _offline = false,
       _slow = false;
  double _sceneWidth = 1280, _sceneHeight = 720;
  Value _startParameters, _userAuthData, _userData, _additionalData, _gameData, _gameTokens;
};

}  // namespace ravelo
