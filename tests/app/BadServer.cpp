#include "BadServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <stdexcept>
#include <utility>

#include "base/Amf3.h"
#include "base/Text.h"
#include "base/Zlib.h"

namespace ravelo {

namespace {

sockaddr_in loopback(int port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return address;
}

std::string hostOf(int port) {
  return "127.0.0.1:" + std::to_string(port);
}

bool receive(int connection, std::string& text) {
  char bytes[16384];
  const auto length = ::recv(connection, bytes, sizeof bytes, 0);
  if (length <= 0) return false;
  text.append(bytes, static_cast<std::size_t>(length));
  return true;
}

void send(int connection, std::string_view text) {
  while (!text.empty()) {
    const auto length = ::send(connection, text.data(), text.size(), MSG_NOSIGNAL);
    if (length <= 0) return;
    text.remove_prefix(static_cast<std::size_t>(length));
  }
}

std::size_t bodyOf(const std::string& message) {
  return message.find("\r\n\r\n") + 4;
}

std::string receiveRequest(int connection) {
  std::string request;
  while (request.find("\r\n\r\n") == request.npos)
    if (!receive(connection, request)) return {};
  const auto length = request.find("Content-Length: ");
  const auto size = length == request.npos ? 0 : std::strtoul(request.c_str() + length + 16, nullptr, 10);
  while (request.size() < bodyOf(request) + size)
    if (!receive(connection, request)) return {};
  return request;
}

std::string reply(std::string_view status, std::string_view body, std::size_t length) {
  return "HTTP/1.1 " + std::string(status) +
         "\r\nConnection: close\r\nContent-Length: " + std::to_string(length) + "\r\n\r\n" +
         std::string(body);
}
std::string reply(std::string_view status, std::string_view body) {
  return reply(status, body, body.size());
}

}  // namespace

BadServer::BadServer(const ServerProgram& realServer)
    : _realServer(realServer), _socket(::socket(AF_INET, SOCK_STREAM, 0)) {
  auto address = loopback(0);
  socklen_t size = sizeof address;
  if (::bind(_socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(_socket, 16) != 0 ||
      ::getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size) != 0)
    throw std::runtime_error("no socket");
  _port = ntohs(address.sin_port);
  _thread = std::thread([this] { serve(); });
}

BadServer::~BadServer() {
  _isStopping = true;
  _thread.join();
  for (auto& connection : _connections)
    connection.join();
  ::close(_socket);
}

std::string BadServer::address() const {
  return Text::replaceAll(_realServer.address(), hostOf(_realServer.port()), hostOf(_port));
}

void BadServer::misbehave(Manner manner, std::string_view request) {
  const std::lock_guard lock(_mutex);
  _manner = manner;
  _badRequest = request;
  _badAnswers = 0;
}

void BadServer::behave() {
  const std::lock_guard lock(_mutex);
  _badRequest.clear();
}

void BadServer::invent(Value account) {
  const std::lock_guard lock(_mutex);
  _account = std::move(account);
}

std::string BadServer::reports() {
  const std::lock_guard lock(_mutex);
  return _reports;
}

void BadServer::serve() {
  while (!_isStopping) {
    pollfd waiting{_socket, POLLIN, 0};
    if (::poll(&waiting, 1, 10) <= 0) continue;
    const int connection = ::accept(_socket, nullptr, nullptr);
    _connections.emplace_back([this, connection] {
      answer(connection);
      ::close(connection);
    });
  }
}

void BadServer::answer(int connection) {
  const auto request = receiveRequest(connection);
  if (request.empty()) return;
  std::unique_lock lock(_mutex);
  const bool isBad = !_badRequest.empty() && request.find(_badRequest, bodyOf(request)) != request.npos;
  const auto manner = _manner;
  if (request.find("/exception.php") < request.find('\r')) _reports += request;
  lock.unlock();
  if (!isBad) {
    const auto body = pass(request);
    if (!body.empty()) send(connection, reply("200 OK", body));  // else the real server is down
    return;
  }
  ++_badAnswers;
  treat(connection, manner, request);
}

void BadServer::treat(int connection, Manner manner, const std::string& request) {
  switch (manner) {
    case Manner::HANGS_UP: {
      const linger atOnce{1, 0};
      ::setsockopt(connection, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
      return;
    }
    case Manner::SAYS_NOTHING: {
      pollfd end{connection, POLLIN, 0};
      while (!_isStopping && ::poll(&end, 1, 10) == 0) {
      }
      return;
    }
    case Manner::IS_SLOW: {
      const auto answer = reply("200 OK", pass(request));
      const auto piece = answer.size() / 20 + 1;
      for (std::size_t sent = 0; sent < answer.size(); sent += piece) {
        send(connection, std::string_view(answer).substr(sent, piece));
        ::usleep(5000);
      }
      return;
    }
    case Manner::LOSES_ANSWER:
      pass(request);
      return;
    case Manner::CUTS_ANSWER: {
      const auto body = pass(request);
      return send(connection, reply("200 OK", body.substr(0, body.size() / 2), body.size()));
    }
    case Manner::SENDS_HALF: {
      const auto body = pass(request);
      return send(connection, reply("200 OK", body.substr(0, body.size() / 2)));
    }
    case Manner::SENDS_NOTHING:
      pass(request);
      return send(connection, reply("200 OK", ""));
    case Manner::FAILS:
      return send(connection, reply("500 Internal Server Error", "Out of memory"));
    case Manner::SENDS_GARBAGE:
      return send(connection, reply("200 OK", "\x78\x9c\x01\xff\xfe garbage \x80\x81"));
    case Manner::SENDS_WEB_PAGE:
      return send(connection, reply("200 OK", "<html><body>Welcome to our hotel!</body></html>"));
    case Manner::SENDS_OTHER:
      return send(connection,
                  reply("200 OK", Zlib::compress(*Amf3::write(Value::map({{"weather", "sunny"}})))));
  }
}

// The answer's body. The configuration in it leads the game back here.
std::string BadServer::pass(const std::string& request) {
  const int server = ::socket(AF_INET, SOCK_STREAM, 0);
  const auto address = loopback(_realServer.port());
  const auto real = hostOf(_realServer.port()), here = hostOf(_port);
  std::string answer;
  if (::connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) {
    auto passed = request;
    passed.replace(passed.find(here), here.size(), real);
    passed.insert(passed.find("\r\n") + 2, "Connection: close\r\n");
    // Headers of the answer are not passed on, so nothing may be packed in a way that only they tell.
    passed = Text::replaceAll(passed, "Accept-Encoding:", "X-Encoding:");
    send(server, passed);
    while (receive(server, answer)) {
    }
  }
  ::close(server);
  if (answer.empty()) return {};

  const auto body = answer.substr(bodyOf(answer));
  const auto content = Zlib::uncompress(body);
  if (!content) return body;
  Value data = Amf3::read(*content).value;
  Value configuration = data["gameConfig"];
  const Value all = configuration.clone();
  for (const auto& [name, value] : all.entries())
    if (value.isText()) configuration.set(name, Text::replaceAll(value.text(), real, here));

  const std::lock_guard lock(_mutex);
  for (Value holder : {data, Value(data["userData"])})
    if (!_account.isMissing() && holder.has("account")) holder.set("account", _account);
  return Zlib::compress(*Amf3::write(data));
}

}  // namespace ravelo
