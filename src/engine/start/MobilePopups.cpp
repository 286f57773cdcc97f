#include "engine/start/MobilePopups.h"

#include <utility>

#include "engine/core/Run.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/start/MobileMessage.h"
#include "engine/start/StartLayouts.h"
#include "platform/display/Quad.h"
#include "platform/http/HttpClient.h"

namespace ravelo {

namespace {

constexpr double SHADE = 0.7;

MobilePopups& self() {
  return Run::get<MobilePopups>();
}

MobilePopups::Callback toStoreAnd(MobilePopups::Callback next) {
  return [next = std::move(next)] {
    openInBrowser(SettingsMobile::MARKET_URL().toText());
    if (next) next();
  };
}

}  // namespace

void MobilePopups::faderShow() {
  if (!self()._fader) self()._fader = StartLayouts::addShade(SHADE);
}
void MobilePopups::faderHide() {
  if (const auto fader = std::exchange(self()._fader, nullptr)) fader->removeFromParent(true);
}

void MobilePopups::setOnSetupErrorFunction(Callback function) {
  self()._onSetupError = std::move(function);
}

void MobilePopups::onSetupError() {
  onConnectionError(self()._onSetupError);
}

void MobilePopups::onConnectionError(Callback tryAgain) {
  MobileMessage::show(
      {.title = "message", .message = "connection_problem", .yes = {"try_again", std::move(tryAgain)}});
}

void MobilePopups::onConnectToFacebookError() {
  MobileMessage::show(
      {.title = "oops", .message = "cannot_connect_to_facebook", .yes = {"ok"}, .shade = SHADE});
}

void MobilePopups::needCriticalUpdate(Callback callback) {
  MobileMessage::show({.title = "update_n_go",
                       .message = "need_update",
                       .yes = {"update_now", toStoreAnd(std::move(callback))},
                       .shade = SHADE,
                       .staysOpen = true});
}

void MobilePopups::clientUpdateAvailable(Callback callbackOk, Callback callbackNo) {
  MobileMessage::show({.title = "update_n_go",
                       .message = "need_update",
                       .yes = {"update_now", toStoreAnd(std::move(callbackOk))},
                       .no = {"continue", std::move(callbackNo)},
                       .shade = SHADE});
}

}  // namespace ravelo
