#pragma once

#include <functional>
#include <memory>

namespace ravelo {

class Quad;

// The messages of the start: no connection, no login, a new version. Each waits for the one before it.
class MobilePopups {
 public:
  using Callback = std::function<void()>;

  // Darkens the whole window. The boxes below bring their own shade; that of a lost connection has none.
  static void faderShow();
  static void faderHide();

  // What the button of the setup error does.
  static void setOnSetupErrorFunction(Callback function);
  static void onSetupError();
  // The button closes the box and tries again.
  static void onConnectionError(Callback tryAgain = {});
  static void onConnectToFacebookError();

  // Leads to the store. The first box stays: without the update there is no way on.
  static void needCriticalUpdate(Callback callback = {});
  static void clientUpdateAvailable(Callback callbackOk = {}, Callback callbackNo = {});

 private:
  Callback _onSetupError;
  std::shared_ptr<Quad> _fader;
};

}  // namespace ravelo
