#pragma once

#include <functional>
#include <string>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Talks to the setup server for Settings::loadSettings and its sisters: asks, puts what comes into the
// settings, and raises the events of Settings on the framework bus.
//
// A lost connection, and an answer without what was asked for, are the player's to mend (Http::SyncRequest).
// When a request can't be made at all, the loader tries again a second later, and after five failures in a
// row it gives up with the load's fatal event.
class SetupLoader : public Lifetime {
 public:
  static SetupLoader& getInstance();

  void loadSettings(bool withUserData, bool withUserAuthData);
  void loadUserData(bool sendFullUserData, bool isSilent);
  void loadUserAuthData();

 private:
  struct Load;
  using Answer = std::function<void(const Value&)>;

  void askForSettings(bool withUserData, bool withUserAuthData);
  void askForUserData(bool sendFullUserData, bool isSilent);
  void askForUserAuthData();
  void ask(const Load& load, const std::string& url, const Value& fields,
           std::function<bool(const Value&)> isAnswer, Answer onAnswer, std::function<void()> askAgain);
  void onFailed(const Load& load, const Value& report, std::function<void()> askAgain);

  void onSettingsLoaded(const Value& answer);
  void onUserDataLoaded(const Value& userData);
  void onUserAuthDataLoaded(const Value& authData);

  int _loadingErrorsCount = 0;  // in a row, of all loads together
};

}  // namespace ravelo
