/*
 * These tests run CurlClient against a small server on the loopback address whose path decides how
 * badly it behaves. The client gets the fixture, or another Lifetime, as the owner of each
 * request, and its callbacks put replies into a map while the test turns the device. So a test
 * sends, keeps turning until enough replies have come or a minute is over, and then compares. The
 * later tests go through a real TLS server, a LoadQueue over files and pages, and the check of
 * addresses for the browser.
 */
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <map>
#include <thread>

#include "platform/device/TestFolder.h"
#include "platform/files/LoadQueue.h"
#include "platform/graphics/Window.h"
#include "platform/http/CurlClient.h"
#include "platform/loop/Device.h"

namespace ravelo {
namespace {

using namespace std::chrono_literals;
using Outcome = HttpReply::Outcome;
using std::chrono::steady_clock;

// A server on this machine that behaves as badly as its paths say.
class BadServer {
 public:
  // The port stays zero in the address, so the system picks a free one and getsockname() reads it
  // back. That must be done before url() is of use.
  BadServer() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    socklen_t length = sizeof address;
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &length);
    port = ntohs(address.sin_port);
    listen(_socket, 32);
    // Started last, when the socket listens and all members exist, since accept() uses them at
    // once.
    _thread = std::thread([this] { accept(); });
  }
  // The order matters: the flag ends the loops, then the accepting thread is joined, as it is the
  // one that adds to _visitors, and then the visitors can be walked without a race. The socket is
  // closed when nobody polls it any more.
  ~BadServer() {
    _stop = true;
    _thread.join();
    for (std::thread& visitor : _visitors)
      visitor.join();
    close(_socket);
  }

  std::string url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port) + path; }

  int port = 0;
  // Raised when serve() begins and lowered after the socket is closed. The tests read it from
  // another thread, hence atomic.
  std::atomic<int> open = 0;  // connections

 private:
  // Waits at most 20 ms, so the loops around it see _stop soon. A connection closed by the other
  // side counts as readable too; recv() then returns 0.
  bool isReadable(int handle) const {
    pollfd waiting{handle, POLLIN, 0};
    return poll(&waiting, 1, 20) > 0;
  }

  // The capture calls ::accept here, on the accepting thread, before the visitor's own thread
  // starts.
  void accept() {
    while (!_stop)
      if (isReadable(_socket))
        _visitors.emplace_back([this, visitor = ::accept(_socket, nullptr, nullptr)] { serve(visitor); });
  }

  // MSG_NOSIGNAL turns a closed connection into a false instead of a SIGPIPE that would end the
  // whole test program. A text sent in part is false as well.
  static bool send(int visitor, const std::string& text) {
    return ::send(visitor, text.data(), text.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(text.size());
  }

  // The header, and the body as far as its length is told.
  std::string readRequest(int visitor) const {
    std::string request;
    while (!_stop) {
      const std::size_t header = request.find("\r\n\r\n");
      if (header != request.npos) {
        const std::size_t length = request.find("Content-Length: ");
        // The name with its colon and space is 16 characters long, and stoul() stops at the end of
        // the line. Without such a header no body is expected.
        const std::size_t body = length == request.npos ? 0 : std::stoul(request.substr(length + 16));
        // The 4 is the blank line itself. With the header ending at 60 and a length of 10, the
        // request is whole at 74 bytes.
        if (request.size() >= header + 4 + body) break;
      }
      char bytes[4096];
      if (!isReadable(visitor)) continue;
      const ssize_t count = recv(visitor, bytes, sizeof bytes, 0);
      // The client has closed or the connection failed: what came so far is returned, perhaps
      // nothing.
      if (count <= 0) break;
      request.append(bytes, static_cast<std::size_t>(count));
    }
    return request;
  }

  // Throws away whatever still comes and returns when the client closes, the connection fails or
  // the server stops.
  void waitForGoodbye(int visitor) const {
    char byte;
    while (!_stop && (!isReadable(visitor) || recv(visitor, &byte, 1, 0) > 0)) {
    }
  }

  void serve(int visitor) {
    ++open;
    const std::string request = readRequest(visitor);
    // In "GET /slow HTTP/1.1" the spaces stand at 3 and 9, so 5 characters from 4 on are the path.
    // An empty request gives an empty path, because npos + 1 wraps to 0, and ends up in the last
    // branch.
    const std::string path =
        request.substr(request.find(' ') + 1, request.find(" HTTP") - request.find(' ') - 1);
    if (path == "/silent") {
      waitForGoodbye(visitor);
    } else if (path == "/early") {
      // Promises 100 bytes, sends 10 and then closes.
      send(visitor, "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nten bytes.");
    } else if (path == "/gone") {
      send(visitor, "HTTP/1.1 404 Not Found\r\nContent-Length: 5\r\n\r\nsorry");
    } else if (path == "/empty") {
      send(visitor, "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
    } else if (path == "/none") {
      send(visitor, "HTTP/1.1 204 No Content\r\n\r\n");
    } else if (path == "/thief") {
      send(visitor, "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n");
    } else if (path == "/slow" || path == "/brisk") {
      send(visitor, "HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\n");
      // Eight bytes at 500 ms take four seconds, more than LIMITS.idle, but the gaps between them
      // stay far below it.
      for (int byte = 0; byte < 8 && !_stop; ++byte) {
        std::this_thread::sleep_for(path == "/slow" ? 500ms : 20ms);
        send(visitor, "x");
      }
    } else if (path == "/endless") {
      // With no length given, the body would end with the connection, and that stays open until
      // the client leaves or the server stops.
      send(visitor, "HTTP/1.1 200 OK\r\n\r\n");
      while (!_stop && send(visitor, "x"))
        std::this_thread::sleep_for(50ms);
    } else if (path == "/huge") {
      send(visitor, "HTTP/1.1 200 OK\r\n\r\n");
      // Ten rounds reach LIMITS.replyBytes. The loop ends when the client hangs up and send()
      // fails.
      while (!_stop && send(visitor, std::string(10'000, 'x'))) {
      }
    } else {
      // The answer is the request itself, header and all, so a test can read what really arrived.
      send(visitor,
           "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(request.size()) + "\r\n\r\n" + request);
    }
    close(visitor);
    --open;
  }

  int _socket;
  std::atomic<bool> _stop = false;
  std::thread _thread;
  std::vector<std::thread> _visitors;
};

// The fixture is itself a Lifetime, so it can be the owner of its requests.
class HttpTest : public testing::Test, public Lifetime {
 protected:
  // Whoever waits for a silent server waits for three seconds; even on a busy machine nobody else does.
  static constexpr HttpLimits LIMITS{.idle = 3s, .patience = 5s, .slowest = 100, .replyBytes = 100'000};
  static constexpr auto AT_ONCE = 2s;

  // In real time, as players have it.
  std::unique_ptr<Device> makeDevice() const {
    DeviceParts parts;
    parts.files = Files::below(folder.path);
    return std::make_unique<Device>(std::move(parts));
  }
  // Turns until so many replies are there, and measures the longest turn.
  void waitForReplies(std::size_t count) {
    // The minute is there to end a failing test. Nothing is reported here; the caller's checks
    // notice what is missing.
    const auto end = steady_clock::now() + 60s;
    while (replies.size() < count && steady_clock::now() < end) {
      const auto start = steady_clock::now();
      device->turn();
      // Only the turn is measured, not the sleep after it.
      longestTurn = std::max(longestTurn, steady_clock::now() - start);
      std::this_thread::sleep_for(2ms);
    }
  }
  // Replies are kept by URL, so a second request for the same one overwrites the first.
  HttpClient::Id get(const std::string& url) {
    return http.send(*this, {.method = HttpRequest::Method::GET, .url = url},
                     [this, url](const HttpReply& reply) { replies[url] = reply; });
  }

  // The order of these members counts: makeDevice() needs the folder, and the client needs the
  // device's notices. They are destroyed the other way round.
  TestFolder folder;
  std::unique_ptr<Device> device = makeDevice();
  CurlClient http{device->notices(), LIMITS};
  std::map<std::string, HttpReply> replies;
  steady_clock::duration longestTurn{};
};

TEST_F(HttpTest, NoServerHoldsUpAFrame) {
  BadServer server;
  int refusing = 0;
  {
    BadServer closed;
    // The server is gone after this block and its port with it, so a connection there finds nobody
    // listening.
    refusing = closed.port;
  }
  struct Case {
    std::string url;
    Outcome outcome;
    int status;
    std::optional<std::string> body;
  };
  // Status and body tell how far a reply got: a broken one keeps the status 200 but no body, while
  // a 404 is an error that still hands over its text. An empty body and no body at all are
  // different things.
  const Case cases[] = {
      {server.url("/silent"), Outcome::IO_ERROR, 0, std::nullopt},
      {server.url("/early"), Outcome::IO_ERROR, 200, std::nullopt},
      {server.url("/huge"), Outcome::IO_ERROR, 200, std::nullopt},
      {server.url("/gone"), Outcome::IO_ERROR, 404, "sorry"},
      {server.url("/slow"), Outcome::COMPLETE, 200, "xxxxxxxx"},  // slower than the limit, never silent
      {server.url("/endless"), Outcome::IO_ERROR, 0, std::nullopt},
      {server.url("/empty"), Outcome::COMPLETE, 200, ""},
      {server.url("/none"), Outcome::COMPLETE, 204, std::nullopt},
      {server.url("/thief"), Outcome::SECURITY_ERROR, 302, std::nullopt},
      {"http://127.0.0.1:" + std::to_string(refusing) + "/", Outcome::IO_ERROR, 0, std::nullopt},
      {"http://no-such-host.invalid/", Outcome::IO_ERROR, 0, std::nullopt},
      {"file:///etc/passwd", Outcome::SECURITY_ERROR, 0, std::nullopt},
      {"", Outcome::IO_ERROR, 0, std::nullopt},
  };
  const auto start = steady_clock::now();
  for (const Case& expected : cases)
    get(expected.url);
  // Sending must not wait for any server, and no callback may run before the device turns.
  EXPECT_LT(steady_clock::now() - start, AT_ONCE);
  EXPECT_TRUE(replies.empty());
  waitForReplies(std::size(cases));
  EXPECT_LT(longestTurn, AT_ONCE);

  for (const Case& expected : cases) {
    const HttpReply& reply = replies[expected.url];
    EXPECT_EQ(reply.outcome, expected.outcome) << expected.url;
    EXPECT_EQ(reply.status, expected.status) << expected.url;
    EXPECT_EQ(reply.body, expected.body) << expected.url;
    // There is an error text exactly when the reply is not complete.
    EXPECT_EQ(reply.error.empty(), reply.isComplete()) << expected.url;
  }
}

TEST_F(HttpTest, ARequestArrivesAsItWasMadeAndCanBeSentAgain) {
  BadServer server;
  // The request is const and sent twice, so sending may not use it up.
  const HttpRequest request{
      .url = server.url("/echo?a=1"),
      .headers = {{"X-Game", "one\r\nX-Smuggled: two"}},
      .body = HttpRequest::form(Value::map({{"naïve key", "a&b=c d"}, {"flag", true}, {"number", 1.5}}))};
  for (const char* name : {"first", "second"}) {
    http.send(*this, request, [this, name](const HttpReply& reply) { replies[name] = reply; });
    waitForReplies(1);
    const std::string echo = replies[name].body.value_or("");
    EXPECT_THAT(echo, testing::StartsWith("POST /echo?a=1 HTTP/1.1\r\n"));
    // The line break is taken out of the value, so it cannot begin a header of its own.
    EXPECT_THAT(echo, testing::HasSubstr("\r\nX-Game: oneX-Smuggled: two\r\n"));
    EXPECT_THAT(echo, testing::HasSubstr("\r\nContent-Type: application/x-www-form-urlencoded\r\n"));
    // A space becomes %20, not a plus, and the ï goes as its two UTF-8 bytes, C3 AF.
    EXPECT_THAT(echo, testing::EndsWith("\r\n\r\nna%C3%AFve%20key=a%26b%3Dc%20d&flag=true&number=1.5"));
    // Without this the second wait would find the first reply and return at once.
    replies.clear();
  }
}

TEST_F(HttpTest, NothingIsHeardAfterACancelOrFromADeadOwner) {
  BadServer server;
  struct Owner : Lifetime {
  } living;
  auto dying = std::make_unique<Owner>();
  // Shared by all three requests: whichever of them is heard leaves this mark.
  const auto forget = [this](const HttpReply&) { replies["wrong"] = {}; };
  const auto cancelled = http.send(living, {.url = server.url("/silent")}, forget);
  http.send(*dying, {.url = server.url("/silent")}, forget);
  // This one is answered, perhaps before its owner dies. As no turn has run by then, its reply has
  // to be dropped too.
  http.send(*dying, {.url = server.url("/echo")}, forget);
  // Cancelling sooner might stop requests that never reached the server, and prove nothing about
  // open connections.
  while (server.open < 2)
    std::this_thread::sleep_for(1ms);
  http.cancel(cancelled);
  dying.reset();

  // Both connections end at once, long before the limit.
  const auto start = steady_clock::now();
  while (server.open > 0 && steady_clock::now() - start < LIMITS.idle)
    std::this_thread::sleep_for(1ms);
  EXPECT_LT(steady_clock::now() - start, AT_ONCE);
  get(server.url("/echo"));
  waitForReplies(1);
  EXPECT_FALSE(replies.contains("wrong"));
}

TEST_F(HttpTest, AServerThatCannotProveWhoItIsGetsNothing) {
  const std::string key = folder.path / "key", certificate = folder.path / "certificate";
  const std::string makeThem =
      "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -keyout " + key + " -out " +
      certificate + " 2>/dev/null";
  // Without the tool there is nothing to test, so the test is skipped, not failed.
  if (std::system(makeThem.c_str()) != 0) GTEST_SKIP() << "openssl makes no certificate";
  int port = 0;
  {
    BadServer free;
    // Borrows a free port number and gives it back, so that the TLS server can listen there.
    port = free.port;
  }
  // Made before the fork, so the child has little to do but exec.
  const std::string address = "127.0.0.1:" + std::to_string(port);
  const pid_t server = fork();
  if (server == 0) {
    execlp("openssl", "openssl", "s_server", "-quiet", "-www", "-accept", address.c_str(), "-key",
           key.c_str(), "-cert", certificate.c_str(), nullptr);
    // Reached only if exec fails. _exit() leaves without running the exit handlers and destructors
    // copied from the parent.
    _exit(1);
  }
  // The certificate names localhost, as this address does, but it is signed by itself alone.
  const std::string url = "https://localhost:" + std::to_string(port) + "/";
  const auto end = steady_clock::now() + 60s;
  while (replies[url].outcome != Outcome::SECURITY_ERROR && steady_clock::now() < end) {
    // The condition above has already put an empty entry into the map, and waitForReplies(1) would
    // take that for a reply.
    replies.clear();  // it does not listen yet
    get(url);
    waitForReplies(1);
  }
  kill(server, SIGKILL);
  // Collects the killed child, so that no zombie is left behind.
  waitpid(server, nullptr, 0);
  EXPECT_EQ(replies[url].outcome, Outcome::SECURITY_ERROR) << replies[url].error;
  EXPECT_FALSE(replies[url].body);
}

TEST_F(HttpTest, ProgressIsToldWhileAReplyComes) {
  BadServer server;
  std::vector<std::size_t> steps;
  http.send(
      *this, {.url = server.url("/slow")}, [this](const HttpReply& reply) { replies["slow"] = reply; },
      [&](std::size_t received, std::size_t total) {
        EXPECT_EQ(total, 8u);
        steps.push_back(received);
      });
  waitForReplies(1);
  // Eight bytes come half a second apart, but some may be told together, so the test asks for
  // three steps only.
  EXPECT_GE(steps.size(), 3u);
  EXPECT_TRUE(std::is_sorted(steps.begin(), steps.end()));
}

TEST_F(HttpTest, AQueueFetchesInstalledFilesAndPages) {
  BadServer server;
  ASSERT_TRUE(Folder(device->files().installed.path()).write("sounds/click.mp3", "click"));
  std::map<std::string, std::optional<std::string>> loaded;
  // With a limit of 2, the three brisk pages cannot all be fetched at once; the callback checks
  // that against the server's count.
  LoadQueue queue(device->files(), device->worker(), http, 2,
                  [&](const std::string& name, const std::optional<std::string>& content) {
                    EXPECT_TRUE(loaded.emplace(name, content).second) << name;
                    EXPECT_LE(server.open, 2);
                  });
  // The query is no part of the file's name: this finds sounds/click.mp3.
  queue.append("click", "app:/sounds/click.mp3?_v=1");
  queue.append("missing", "app:/sounds/missing.mp3");
  queue.append("gone", server.url("/gone"));
  for (const char* name : {"a", "b", "c"})
    queue.append(name, server.url("/brisk"));
  device->turn();
  EXPECT_TRUE(loaded.empty());
  queue.start();
  // A second start must not load anything twice; emplace() above would fail on the repeated name.
  queue.start();
  const auto end = steady_clock::now() + 60s;
  while (loaded.size() < 6 && steady_clock::now() < end)
    device->turn();

  using Content = std::optional<std::string>;
  // The map sorts by name, so this is not the order of loading. The page that is gone sent a text,
  // but a 404 counts as no content.
  EXPECT_THAT(loaded,
              testing::ElementsAre(testing::Pair("a", "xxxxxxxx"), testing::Pair("b", "xxxxxxxx"),
                                   testing::Pair("c", "xxxxxxxx"), testing::Pair("click", "click"),
                                   testing::Pair("gone", Content()), testing::Pair("missing", Content())));
}

// The scheme may be in capitals, but a host is needed, and spaces, line breaks and a leading dash
// are refused. The browser is asked for refused addresses only, so the test opens none.
TEST(WebAddressTest, OnlyWebPagesOpenInTheBrowser) {
  for (const char* url : {"http://a.b/c?d=e", "HTTPS://example.com"})
    EXPECT_TRUE(isWebAddress(url)) << url;
  for (const char* url : {"", "http://", "https:///x", "file:///etc/passwd", "javascript:alert(1)",
                          "-http://a", "http://a b", "http://a\n", "ravelo://open"}) {
    EXPECT_FALSE(isWebAddress(url)) << url;
    EXPECT_FALSE(openInBrowser(url)) << url;
  }
}

}  // namespace
}  // namespace ravelo
