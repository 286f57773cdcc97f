#pragma once

#include <functional>
#include <memory>

#include "base/Lifetime.h"

namespace ravelo {

class Quad;

// The messages of the start: no connection, no login, a new version.
class MobilePopups : public Lifetime {
 public:
  using Callback = std::function<void()>;

  // What the button of the setup error does.
  static void setOnSetupErrorFunction(Callback function);
  static void onSetupError();
  // The button closes the box and tries again.
  static void onConnectionError(Callback tryAgain = {});
  static void onConnectToFacebookError();

  // Leads to the store. The first box stays: without the update there is no way on.
  static void needCriticalUpdate(Callback callback = {});
  static void clientUpdateAvailable(Callback callbackOk = {}, Callback callbackNo = {});

  // Darkens everything beneath the next box.
  static void faderShow();
  static void faderHide();

 private:
  void fit();

  Callback _onSetupError;
  std::shared_ptr<Quad> _fader;
};

}  // namespace ravelo
