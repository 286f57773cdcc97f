#include "server/Listener.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <future>
#include <list>
#include <stdexcept>
#include <string>
#include <system_error>
#include <utility>

namespace ravelo {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr auto LONGEST_PAUSE = 5s;  // between two requests
constexpr auto LONGEST_WAIT = 20s;  // for a whole request, and for somebody to take its answer
constexpr int STOP_INTERVAL = 20;   // milliseconds; so soon a stop is noticed
constexpr std::size_t LARGEST_HEAD = 64u << 10;

class ThreadForEach : public httplib::TaskQueue {
 public:
  void enqueue(std::function<void()> serve) override {
    _connections.remove_if([](const auto& ended) { return ended.wait_for(0s) == std::future_status::ready; });
    try {
      _connections.push_back(std::async(std::launch::async, serve));
    } catch (const std::system_error&) {
      serve();  // the machine has no thread left
    }
  }
  void shutdown() override { _connections.clear(); }  // waits for them

 private:
  std::list<std::future<void>> _connections;
};

}  // namespace

class Listener::Connection : public httplib::Stream {
 public:
  Connection(socket_t socket, const std::atomic<socket_t>& door) : _socket(socket), _door(door) {}

  // False if the client has nothing more to ask.
  bool awaitRequest() {
    allow(LARGEST_HEAD);
    _end = Clock::now() + LONGEST_PAUSE;
    if (_unread.empty() && !receive()) return false;
    _end = Clock::now() + LONGEST_WAIT;
    return true;
  }
  void allow(std::size_t bytes) { _allowance = bytes; }

  ssize_t read(char* target, std::size_t size) override {
    if (_unread.empty() && !receive()) return -1;
    const std::size_t count = _unread.copy(target, size);
    _unread.remove_prefix(count);
    return static_cast<ssize_t>(count);
  }

  ssize_t write(const char* bytes, std::size_t size) override {
    _end = Clock::now() + LONGEST_WAIT;
    for (std::size_t sent = 0; sent < size;) {
      const auto count =
          wait(POLLOUT) ? send(_socket, bytes + sent, size - sent, MSG_NOSIGNAL | MSG_DONTWAIT) : -1;
      if (count < 0) return -1;
      sent += static_cast<std::size_t>(count);
    }
    return static_cast<ssize_t>(size);
  }

  bool is_readable() const override { return !_unread.empty() || wait(POLLIN); }
  bool is_writable() const override { return wait(POLLOUT); }
  socket_t socket() const override { return _socket; }
  // Only this machine can connect.
  void get_remote_ip_and_port(std::string&, int&) const override {}
  void get_local_ip_and_port(std::string&, int&) const override {}

 private:
  bool receive() {
    if (!wait(POLLIN)) return false;
    const auto count = recv(_socket, _buffer.data(), std::min(_buffer.size(), _allowance), 0);
    if (count <= 0) return false;
    _unread = {_buffer.data(), static_cast<std::size_t>(count)};
    _allowance -= _unread.size();
    return true;
  }

  bool wait(short event) const {
    while (_door != INVALID_SOCKET && Clock::now() < _end) {
      pollfd file{_socket, event, 0};
      const int ready = poll(&file, 1, STOP_INTERVAL);
      if (ready > 0) return true;
      if (ready < 0 && errno != EINTR) return false;
    }
    return false;
  }

  const socket_t _socket;
  const std::atomic<socket_t>& _door;  // where new connections come in; none once the server stops
  Clock::time_point _end;
  std::size_t _allowance = 0;  // bytes that the client may still send
  std::array<char, 8192> _buffer;
  std::string_view _unread;
};

Listener::Listener(std::size_t largestRequest, IsWelcome isWelcome)
    : _largestRequest(largestRequest), _isWelcome(std::move(isWelcome)) {
  new_task_queue = [] { return new ThreadForEach; };
  set_payload_max_length(largestRequest);
  set_tcp_nodelay(true);
  set_pre_routing_handler([this](const httplib::Request& request, httplib::Response& response) {
    if (_isWelcome(request)) return HandlerResponse::Unhandled;
    response.status = 403;
    return HandlerResponse::Handled;
  });
}

int Listener::open(const char* host, int port) {
  set_socket_options([](socket_t socket) {  // the library's own default lets two servers share a port
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  const int bound = port == 0 ? bind_to_any_port(host) : bind_to_port(host, port) ? port : -1;
  if (bound <= 0) throw std::runtime_error("port " + std::to_string(port) + " can't be used");
  ::listen(svr_sock_, SOMAXCONN);  // the library lets only five wait at the door
  return bound;
}

bool Listener::process_and_close_socket(socket_t socket) {
  Connection connection(socket, svr_sock_);
  bool isLast = false;
  bool isSound = true;
  const auto onHead = [&](httplib::Request& request) {
    isSound = _isWelcome(request);
    if (!isSound) request.headers = {{"Connection", "close"}};  // the answer says so, too
    // What is too large is read to its end all the same, or its sender would not hear that it is.
    connection.allow(4 * _largestRequest);
  };
  while (isSound && !isLast && connection.awaitRequest()) {
    isSound = false;  // unless its head can be read
    if (!process_request(connection, false, isLast, onHead)) break;
  }
  shutdown(socket, SHUT_RDWR);
  close(socket);
  return true;
}

}  // namespace ravelo
