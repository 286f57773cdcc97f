#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "app/MobileShell.h"
#include "base/Lifetime.h"

namespace ravelo {

// Takes the game from its launch to the first screen, behind the loading screen. Each step begins when the
// one before it has ended; the functions stand in that order. LoadingProgress names the percentages.
//
// Servers may fail in any way. The player then sees what is wrong, and the box's button asks them again.
class StartUp : public Lifetime {
 public:
  // With an address ("http://host/path/") that setup server is asked instead of the platform's own.
  explicit StartUp(std::string setupServer = {}) : _shell(std::move(setupServer)) {}

  void begin();
  // In place of that: says what keeps the game from starting, and ends it.
  void refuse(const std::string& problem) { _shell.refuse(problem); }

 private:
  void startApplication();
  void initializeFramework();
  void onFrameworkInitialized();
  void loadUserData();
  void onConnectionError();
  void onUserDataLoaded();
  void waitForNetwork();
  void loadProfile();
  void onProfileLoaded();
  void onDialogsInitialized();
  void setApplicationIsReady();

  MobileShell _shell;
  std::uint64_t _profileTimer = 0;
  bool _isNetworkReady = false;  // on the web
};

}  // namespace ravelo
