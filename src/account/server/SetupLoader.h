#pragma once

#include <functional>
#include <string>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Talks to the setup server: asks, puts what comes into the settings, and raises the events of Settings on
// the framework bus.
//
// A lost connection, and an answer without what was asked for, are the player's to mend (Http::SyncRequest).
// When a request can't be made at all, the loader tries again a second later, and after five failures in a
// row it gives up with the load's fatal event.
class SetupLoader : public Lifetime {
 public:
  // The configuration, newer game data and texts; on demand the player's account (with the key that came
  // before) or the key itself.
  static void loadSettings(bool withUserData = false, bool withUserAuthData = false);
  // The account alone. The silent form only tells the server; its answer is not taken over.
  static void loadUserData(bool sendFullUserData = false, bool isSilent = false);
  static void loadUserAuthData();

 private:
  struct Load;
  using Answer = std::function<void(const Value&)>;

  void askForSettings(bool withUserData, bool withUserAuthData);
  void askForUserData(bool sendFullUserData, bool isSilent);
  void askForUserAuthData();
  void ask(const Load& load, const std::string& url, const Value& fields,
           std::function<bool(const Value&)> isAnswer, Answer onAnswer, std::function<void()> askAgain);
  static void take(const Load& load, const Value& answer, const Answer& onAnswer);
  void onFailed(const Load& load, const Value& report, std::function<void()> askAgain);

  void onSettingsLoaded(const Value& answer);
  void onUserDataLoaded(const Value& userData);
  void onUserAuthDataLoaded(const Value& authData);
  void registerUser(const Value& account);

  int _loadingErrorsCount = 0;  // in a row, of all loads together
};

}  // namespace ravelo
