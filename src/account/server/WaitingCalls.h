#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"
#include "platform/files/Disk.h"

namespace ravelo {

// What players have done, until the game server has answered. Each call stands on the device from the moment
// at which it is made, with its player and its time. So nothing is lost with a connection, a game that is
// closed or killed, or a login in between.
//
// Each has a file of its own: a second window may be adding or telling others.
class WaitingCalls : public Lifetime {
 public:
  using OnAnswer = std::function<void(const Value& answer)>;

  // Keeps the call as its player's, under the name that is returned, and gives it the mark by which it counts
  // once. `whenKept` hears false if the device is full.
  static std::string keep(Value call, Disk::WhenWritten whenKept = {});
  // The same for one that goes out at once: it is forgotten as soon as one of its callbacks comes, unless the
  // server wasn't safe to speak to.
  static void keepUntilAnswered(const Value& call, OnAnswer& callback, OnAnswer& error);
  static bool isEmpty();
  static bool has(std::string_view player);

  // Tells the server all that it can hear now, in the order in which it was done, each call with the key of
  // whoever has made it. What can't be told goes on waiting. Whoever asks meanwhile is next.
  static void tell(std::function<void()> whenDone);

  // Older versions had one list in the device's cache.
  static void takeOver();

 private:
  void tellNext();
  void askForKey(const std::string& player);
  void send(Value call, const std::string& key);
  void next();
  void stop();
  void onFailed(const Value& report, const std::string& key);
  void blameTheCall(const std::string& key);

  std::deque<std::string> _names;            // still to be told in this round
  std::map<std::string, std::string> _keys;  // by player; "" of one whom the server doesn't let in
  std::function<void()> _whenDone;
  int _refusals = 0;  // of the first one, by a server that was there
};

}  // namespace ravelo
