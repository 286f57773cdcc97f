#pragma once

#include <httplib.h>
#undef REFUSED  // a macro of the system's resolver
#include <sys/types.h>

#include <cstdint>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

#include "Folders.h"
#include "base/Value.h"

namespace ravelo {

// What the server tells the game of levels, prices and gifts. Tests that name figures have their own, so that
// the game's may change.
inline const std::string OWN_CONTENT = inProject("tests/content"), SHIPPED_CONTENT = inProject("content");

// The real server program on a folder of its own. The folder outlives it, so it can be started again.
class ServerProgram {
 public:
  // A social network shares this key with the server, and proves with it that a player has logged in.
  static constexpr const char* NETWORK_KEY = "network";
  static std::string proofOf(const std::string& name, const std::string& key = NETWORK_KEY, int seconds = 60);

  explicit ServerProgram(std::string content = OWN_CONTENT);
  ~ServerProgram();
  ServerProgram(const ServerProgram&) = delete;
  ServerProgram& operator=(const ServerProgram&) = delete;

  void start();  // again at the same address
  // The next start finds the machine's clock ahead by so many seconds, or behind.
  void setClockAhead(std::int64_t seconds) { _clockAhead = seconds; }
  void passTime(std::int64_t seconds) { _clockAhead += seconds, _uptimeAhead += seconds; }
  void setAtHome() { _isAtHome = true; }  // from the next start on, as "run" starts it
  void move();                            // its players' file alone, while it is closed
  void kill();                            // as a crash would
  int close();                            // as the game does when it ends; the exit code
  void fillDisk(bool isFull = true) const;

  // Of the server that was made last: the games of this test play with the same.
  static const std::string& latestContent() { return _latestContent; }

  int port() const { return _port; }
  std::string address() const;  // for the game
  std::filesystem::path playersFile() const { return _folder / "players.db"; }
  // Changes what is stored, to let time pass or to save long games.
  void edit(const std::string& sql) const { edit(playersFile(), sql); }
  static void edit(const std::filesystem::path& playersFile, const std::string& sql);

 private:
  inline static std::string _latestContent;

  const std::string _content;
  std::filesystem::path _folder;
  pid_t _process = 0;
  int _input = -1;
  int _port = 0;
  std::int64_t _clockAhead = 0, _uptimeAhead = 0;
  bool _isAtHome = false;
};

// One device that speaks to the server as the game does.
class GameClient {
 public:
  using Fields = std::initializer_list<std::pair<std::string_view, std::string_view>>;

  GameClient(const ServerProgram& server, std::string device) : _server(server), _device(std::move(device)) {}

  // Both requests of a start; the second one's answer.
  Value enter();

  // Everything goes out with the player's key. A new request has a mark of its own.
  Value lobby(std::string_view action, Fields fields = {});
  Value post(std::string_view endpoint, std::string_view keyField, std::string_view action,
             Fields fields = {});
  // The last request once more, as after a lost answer.
  Value repeat();

  Value setup(Fields fields);
  // What comes back from an endpoint for these very bytes; nothing if nobody answered.
  httplib::Result send(const std::string& address, const std::string& body,
                       const std::string& mark = "") const;
  static Value decode(const httplib::Result& result);

  std::string key;

 private:
  const ServerProgram& _server;
  std::string _device;
  std::string _address, _body;
  int _mark = 0;
};

}  // namespace ravelo
