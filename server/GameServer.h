#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

namespace ravelo {

// For tests: by how many seconds the machine's clocks shall seem to be ahead. The player can turn the one,
// but not the other, which tells for how long the machine has been on.
struct ClocksAhead {
  std::int64_t clock = 0, uptime = 0;
};

// The game server for one's own machine. It speaks the game's protocol on loopback and keeps players in one
// folder; killing it at any moment loses nothing that it has answered.
class GameServer {
 public:
  // Port 0 takes a free one. Throws std::runtime_error if the port or the content can't be used, or a newer
  // server has written the players' file.
  //
  // Its address ends in a key, a new one unless one is given: other programs and web pages find the port, but
  // not the server behind it.
  GameServer(int port, const std::string& key, const std::filesystem::path& dataFolder,
             const std::filesystem::path& contentFolder, const ClocksAhead& ahead = {},
             const std::string& networkKey = {},  // with the key of a social network its players can log in
             bool isAtHome = false);              // offers a new device the game of another one
  ~GameServer();

  std::string address() const;  // "http://127.0.0.1:40123/ravelo/<key>/"
  void run();                   // serves until stop() is called on another thread
  void stop();

 private:
  struct Reply {
    int status;
    std::string content;
    const char* type;
  };

  void route();
  Reply answer(const std::string& endpointName, std::string_view mark, std::string_view body);

  struct State;
  std::unique_ptr<State> _state;
};

}  // namespace ravelo
