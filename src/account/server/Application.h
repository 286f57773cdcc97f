#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class FwUser;

// The application object: the player's account as the game server keeps it, and calls to that server.
// Everybody reaches it as CommonVariables::MainApp().
//
// It raises FwEventType::USER_UPDATED on itself, with the record as its data, each time an account was read.
class Application : public EventDispatcher, public Lifetime {
 public:
  using OnAnswer = std::function<void(const Value& answer)>;

  // Asks the game server for an action, after all that were asked before. The answer is a map as a rule;
  // Http::isRefusal tells a no. A lost connection is the player's to mend and the call then goes out
  // again. What can't be sent, or what a sound server will never digest, ends in `error`; without one it is
  // answered as a refusal. A game that goes on without its server answers with an empty map, which is none.
  // `tries` is for calls that may as well be lost: HttpOptions::tries.
  void callLobby(std::string_view action, Value fields = {}, OnAnswer callback = {}, OnAnswer error = {},
                 int tries = 0);
  // One call as it goes out, with a player's key. `fields` name the action.
  static void send(Value fields, std::string_view key, OnAnswer callback, OnAnswer error, int tries = 0);
  // Beside that queue, for what may as well come late or never: the player hears nothing of a lost
  // connection.
  static void askLobby(std::string_view action, const Value& fields, OnAnswer callback,
                       const OnAnswer& error);

  // The account. What an answer does not mention stays.
  void updateUserData();    // a fresh one; FwEventType::USER_DATA_UPDATED tells that it is there
  void glanceAtUserData();  // a fresh one if the server can be reached; the player hears of nothing
  void doAuthUser();        // a fresh one, and popups greet the player
  void doAuthUserDone(const Value& answer);  // an answer that holds one
  // The account in an answer, if there is one: panels of lives and boosters hear of it.
  void applyAccount(const Value& answer);
  // The same; false if the server has refused. Its account then puts right what the game has taken for
  // granted; where the answer brings none, a fresh one is asked for.
  bool accept(const Value& answer);
  void updateUserFW(const Value& account);
  void updateUserFW(const Value& account, FwUser& user);

  // The player has paid: what that means for the record, and a fresh account with what was bought.
  void requestBuyDone(std::optional<double> priceUSD);

  // Tells the server. Nobody waits for an answer.
  void saveSoundLevel(std::string_view volumes = {});  // without any, that of the record
  void updateUserDescription();

  // Lives: the most that a player holds, and the seconds until one comes back.
  int MAX_LIVES_COUNT = 5;
  int TIME_REGENERATION_LIFE = 1800;

  // What support and error reports want to know besides the log: the levels of this run, move by move.
  static Value errorAdditionalData();

  static void ResourceProgress(const Event& event);  // {progress}: what the loading screen shows

  // Steps of the start, once the player's data are there.
  void createUser();             // before the first account is read
  void initializeApplication();  // after it: the map of levels and the player's place on it

  // Calls that can wait for a better connection, even until the next start. Games that go on without one
  // (Settings::OFFLINE_BEHAVIOUR) put here what they play, and until the server has heard of it, the player's
  // record on the device counts.
  void addHttpRequestToQueue(std::string_view action, Value fields);

 private:
  bool applyAnswer(const Value& answer);
  void readExtras(const Value& account);
  void processHttpRequestsQueue();
  void trustTheServer();
  void processQueueLater();
};

}  // namespace ravelo
