#include "engine/start/MobilePopups.h"

#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/SettingsMobile.h"
#include "engine/start/MobileMessage.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/http/HttpClient.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr double FADER_ALPHA = 0.7;

MobilePopups& self() {
  return Run::get<MobilePopups>();
}

void openStorePage() {
  openInBrowser(SettingsMobile::MARKET_URL().toText());
}

}  // namespace

void MobilePopups::setOnSetupErrorFunction(Callback function) {
  self()._onSetupError = std::move(function);
}

void MobilePopups::onSetupError() {
  onConnectionError(self()._onSetupError);
}

void MobilePopups::onConnectionError(Callback tryAgain) {
  MobileMessage::showMessage("message", "connection_problem", "try_again", std::move(tryAgain));
}

void MobilePopups::onConnectToFacebookError() {
  faderShow();
  MobileMessage::showMessage("oops", "cannot_connect_to_facebook", "ok", [] { faderHide(); });
}

void MobilePopups::needCriticalUpdate(Callback callback) {
  faderShow();
  MobileMessage::hideAfterButtonPressed() = false;
  MobileMessage::showMessage("update_n_go", "need_update", "update_now", [callback = std::move(callback)] {
    openStorePage();
    if (callback) callback();
  });
}

void MobilePopups::clientUpdateAvailable(Callback callbackOk, Callback callbackNo) {
  faderShow();
  MobileMessage::showMessageYesNo(
      "update_n_go", "need_update", "update_now",
      [callbackOk = std::move(callbackOk)] {
        openStorePage();
        faderHide();
        if (callbackOk) callbackOk();
      },
      "continue",
      [callbackNo = std::move(callbackNo)] {
        faderHide();
        if (callbackNo) callbackNo();
      });
}

void MobilePopups::faderShow() {
  auto& fader = self()._fader;
  if (fader) return;
  fader = Framework::stage().addChild(std::make_shared<Quad>(1, 1, 0x000000));
  fader->setAlpha(FADER_ALPHA);
  self().fit();
  Run::device().addEventListener(Device::RESIZE, self().listener(&MobilePopups::fit));
}

void MobilePopups::faderHide() {
  if (!self()._fader) return;
  std::exchange(self()._fader, nullptr)->removeFromParent(true);
  Run::device().removeEventListener(Device::RESIZE, self().listener(&MobilePopups::fit));
}

void MobilePopups::fit() {
  _fader->setScaleX(Run::device().width());
  _fader->setScaleY(Run::device().height());
}

}  // namespace ravelo
