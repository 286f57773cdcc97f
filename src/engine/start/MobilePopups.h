#pragma once

#include <functional>

namespace ravelo {

// The messages of the start: no connection, no login, a new version. Each waits for the one before it.
class MobilePopups {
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

 private:
  Callback _onSetupError;
};

}  // namespace ravelo
