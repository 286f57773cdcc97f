#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "base/Value.h"
#include "server/GameClient.h"

namespace ravelo {

// Stands between the game and the real server. It passes on all that they say to each other, until it is told
// to treat some requests badly.
class BadServer {
 public:
  enum class Manner {
    HANGS_UP,       // takes no request at all
    SAYS_NOTHING,   // takes it and never answers
    IS_SLOW,        // a few bytes at a time
    LOSES_ANSWER,   // from here to SENDS_NOTHING the real server has done what it was asked
    CUTS_ANSWER,    // the connection ends in the middle
    SENDS_HALF,     // the same, and calls it whole
    SENDS_NOTHING,  // an empty answer
    FAILS,          // status 500
    SENDS_GARBAGE,
    SENDS_WEB_PAGE,  // of a hotel that wants a room number
    SENDS_OTHER,     // a sound answer to another question
  };

  explicit BadServer(const ServerProgram& realServer);
  ~BadServer();
  BadServer(const BadServer&) = delete;
  BadServer& operator=(const BadServer&) = delete;

  std::string address() const;  // of the setup server

  // Treats every request so whose form holds this text.
  void misbehave(Manner manner, std::string_view request);
  void behave();
  int badAnswers() const { return _badAnswers; }  // since misbehave()

  // Sends this account in place of the player's.
  void invent(Value account);

  std::string reports();  // what the game has told of its own errors

 private:
  void serve();
  void answer(int connection);
  void treat(int connection, Manner manner, const std::string& request);
  std::string pass(const std::string& request);

  const ServerProgram& _realServer;
  int _socket, _port;
  std::atomic<bool> _isStopping = false;
  std::atomic<int> _badAnswers = 0;
  std::mutex _mutex;  // guards what follows, but for the threads
  std::string _badRequest, _reports;
  Manner _manner{};
  Value _account;
  std::vector<std::thread> _connections;
  std::thread _thread;
};

}  // namespace ravelo
