#pragma once

#include <httplib.h>

#include <functional>

namespace ravelo {

// The library's HTTP server for a port that every program on the machine can reach, and every page in a
// browser. Each connection has a thread of its own, so nobody waits for a slow one; a request may take only
// so long and so much memory; and whoever has no business here is sent away before he can send much.
class Listener : public httplib::Server {
 public:
  using IsWelcome = std::function<bool(const httplib::Request&)>;

  Listener(std::size_t largestRequest, IsWelcome isWelcome);

  // Port 0 takes a free one. Returns the port; throws std::runtime_error if it can't be used.
  int open(const char* host, int port);

 private:
  class Connection;
  bool process_and_close_socket(socket_t socket) override;

  const std::size_t _largestRequest;
  const IsWelcome _isWelcome;
};

}  // namespace ravelo
