#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Talks to the setup server: asks, puts what comes into the settings, and raises the events of Settings on
// the framework bus.
//
// A lost connection, and an answer without what was asked for, are the player's to mend (Http::SyncRequest).
// When a request can't be made at all, the loader tries again a second later, and after five failures in a
// row it gives up with the load's fatal event.
//
// Games that go on without a connection (Settings::OFFLINE_BEHAVIOUR) ask once. If no server is there, or
// what comes is no answer of one, the device's copies take its place.
//
// The first thing that a server hears in a run is what has waited for it (WaitingCalls).
class SetupLoader : public Lifetime {
 public:
  // The configuration, newer game data and texts; on demand the player's account (with the key that came
  // before) or the key itself.
  static void loadSettings(bool withUserData = false, bool withUserAuthData = false);
  // The account alone. The silent form only tells the server; its answer is not taken over.
  static void loadUserData(bool sendFullUserData = false, bool isSilent = false);
  static void loadUserAuthData();

  // For a game that has begun without its server: once more, and quietly. Framework::userRegistered tells
  // whether it was there.
  static void meetServer(std::function<void()> whenDone);
  // Of somebody else who has played here: {idExternal, authKey}, nothing if the server doesn't let him in. A
  // guest who has logged in since may have another name.
  static void askForKey(std::string_view player, std::function<void(const Value& login)> whenKnown);

 private:
  struct Load;
  using Answer = std::function<void(const Value&)>;

  static Value settingsRequest(bool withUserData, bool withUserAuthData);
  void askForSettings(bool withUserData, bool withUserAuthData);
  void askServerForSettings(bool withUserData, bool withUserAuthData);
  void useCopies(bool withUserData, bool withUserAuthData);
  void askForUserData(bool sendFullUserData, bool isSilent);
  void askForUserAuthData();
  void ask(const Load& load, const std::string& url, const Value& fields,
           std::function<bool(const Value&)> isAnswer, Answer onAnswer, std::function<void()> goOn = {});
  static void take(const Load& load, const Value& answer, const Answer& onAnswer);
  void onFailed(const Load& load, const Value& report, std::function<void()> askAgain);

  void takeSettings(const Value& answer);
  void onSettingsLoaded(const Value& answer);
  void onUserDataLoaded(const Value& userData);
  void onUserAuthDataLoaded(const Value& authData);

  int _loadingErrorsCount = 0;  // in a row, of all loads together
  std::function<void()> _whenSettingsLoaded;
};

}  // namespace ravelo
