#pragma once

#include <functional>
#include <string>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// The first part of the start: what needs neither the game's screens nor the player's account. It finds out
// on what device the game runs, who plays and in which language, and asks the setup server for the player's
// key. All of that shows on the loading screen, up to 30 %. On the web the page around the game knows the
// player and his key, so nobody is asked.
class MobileShell : public Lifetime {
 public:
  // With an address ("http://host/path/") that setup server is asked instead of the platform's own.
  explicit MobileShell(std::string setupServer = {}) : _setupServer(std::move(setupServer)) {}

  // `goOn` follows.
  void begin(std::function<void()> goOn);
  void refuse(const std::string& problem);  // the name of a start-up text

 private:
  void describeBuild();
  void startNetwork();
  void openDeviceSettings();
  void writeFirstFiles();
  void applySettings();
  void nameThePlayer();
  void getGameData();
  void getSettingsDone();
  void offerGame(const Value& found);
  void tellLoss(int level);
  void enter();
  void onConnectionError();
  void onLoginFailed();
  void startApplication();

  void onInvoke(const Event& event);
  void onActivate();
  void onDeactivate();
  void exitApp();

  const std::string _setupServer;
  std::function<void()> _startApplication;
  int _levelBefore = 0;   // as the device knows it, on whatever server of its player's own
  int _fakeProgress = 0;  // rises while the answer is awaited
};

}  // namespace ravelo
