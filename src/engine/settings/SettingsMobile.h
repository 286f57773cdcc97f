#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Values that differ by platform and by the way the application was built: the setup server, the pages and
// ids in the stores. They come from content/, sorted by platform, then by mode, then by key.
class SettingsMobile {
 public:
  static void initSettings(Value document);

  static std::string APP_ID_MOBILE();  // the application's own id; names its store on the device
  static std::string MODE();           // how the application was built, whatever MODE a server sends

  // Null where the platform has no such value.
  static Value MARKET_URL();
  static Value STORE_ID_MOBILE();
  static Value FB_APP_ID();
  static Value GCM_PROJECT_NUMBER();
  static Value GAME_THRIVE_APP_KEY();
  static Value PUBLIC_KEY();
  static Value INITIAL_SERVER_RELEASE();
  static Value INITIAL_SERVER_BETA();
  static Value DEPOSITS_PREFIX();

 private:
  static Value getSetting(std::string_view key);

  Value _settings;
};

}  // namespace ravelo
