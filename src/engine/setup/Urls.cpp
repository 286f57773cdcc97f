#include "engine/setup/Urls.h"

#include "engine/core/Run.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

Urls& self() {
  return Run::get<Urls>();
}

// The addresses stand in the configuration in two parts: NAME and NAME_PATH.
std::string address(const std::string& server, const std::string& path) {
  return Settings::PROTO() + Settings::getSetting(server).toText() + Settings::getSetting(path).toText();
}
std::string address(const std::string& name) {
  return address(name, name + "_PATH");
}

}  // namespace

void Urls::setUrls() {
  auto& urls = self();
  urls._billing = address("BILLING_SERVER");
  urls._httpServer = address("HTTP_SERVER");
  urls._staticApp = address("STATIC_SERVER_APP");
  urls._staticEtc = address("STATIC_SERVER_ETC");
  urls._staticSrc = address("STATIC_SERVER_SRC");
  urls._staticSrcAlt = address("STATIC_SERVER_SRC_ALT", "STATIC_SERVER_SRC_PATH_ALT");
  urls._support = Settings::getSetting("TECH_SUPPORT_URL").toText();
}

std::string Urls::endpoint(const char* name) {
  return self()._httpServer + name;
}

std::string Urls::SETUP_URL() {
  return Settings::SERVER_FOR_INITIAL_DATA() + "setup.php";
}
std::string Urls::HTTP_SERVER() {
  return self()._httpServer;
}
std::string Urls::LOBBY_URL() {
  return endpoint("lobby.php");
}
std::string Urls::MESSAGES_URL() {
  return endpoint("messageCenter.php");
}
std::string Urls::FRIENDS_INFO_URL() {
  return endpoint("friends.php");
}
std::string Urls::PROMOS_URL() {
  return endpoint("promos.php");
}
std::string Urls::DEPOSIT_DATA_URL() {
  return endpoint("depositData.php");
}
std::string Urls::PID_URL() {
  return endpoint("pid.php");
}
std::string Urls::ANALYTICS_URL() {
  return endpoint("analytics.php");
}
std::string Urls::BILLING_URL() {
  return self()._billing;
}
std::string Urls::TECH_SUPPORT_URL() {
  return self()._support;
}
std::string Urls::STATIC_SERVER_APP() {
  return self()._staticApp;
}
std::string Urls::STATIC_SERVER_SRC() {
  return self()._staticSrc;
}
std::string Urls::STATIC_SERVER_SRC_ALT() {
  return self()._staticSrcAlt;
}
std::string Urls::STATIC_SERVER_ETC() {
  return self()._staticEtc;
}

}  // namespace ravelo
