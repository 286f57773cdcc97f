#pragma once

#include <string>

namespace ravelo {

// Where the game's servers are. SETUP_URL is known from the start, all others once the setup server has sent
// the configuration.
class Urls {
 public:
  static std::string SETUP_URL();
  // Puts the other addresses together, with each configuration that comes.
  static void setUrls();

  // Of the game server.
  static std::string HTTP_SERVER();  // ends with "/"
  static std::string LOBBY_URL();
  static std::string MESSAGES_URL();
  static std::string FRIENDS_INFO_URL();
  static std::string PROMOS_URL();
  static std::string DEPOSIT_DATA_URL();
  static std::string PID_URL();
  static std::string ANALYTICS_URL();

  static std::string BILLING_URL();
  static std::string TECH_SUPPORT_URL();

  // Files. Packs come with the game.
  static std::string STATIC_SERVER_APP();
  static std::string STATIC_SERVER_SRC();
  static std::string STATIC_SERVER_SRC_ALT();
  static std::string STATIC_SERVER_ETC();
  static std::string STATIC_SERVER_PACKS() { return "app:/packs/"; }

 private:
  static std::string endpoint(const char* name);

  std::string _httpServer, _billing, _support = "zendesk.php", _staticApp, _staticSrc, _staticSrcAlt,
                                     _staticEtc;
};

}  // namespace ravelo
