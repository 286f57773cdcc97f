#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"
#include "platform/http/HttpClient.h"

namespace ravelo {

// What differs between requests.
struct HttpOptions {
  HttpRequest::Method method = HttpRequest::Method::POST;
  bool writeSuccessLog = false;
  bool useSuffix = true;  // tells in the address who asks: getSuffix
  // For an address that the game was given from outside. The device's id is a guest's login, so a stranger
  // learns nothing of who asks.
  bool isStranger = false;
  bool tryRepack = true;  // a text in the answer may be packed as base64
  Value headers = {};

  // By its mark a server knows a request that comes again after a lost answer, and does nothing twice. Each
  // has a new one, and keeps it through all tries of the queue. Whoever sends one again himself, even in
  // another run, keeps a `newMark` with it and gives it each time.
  std::string mark = {};

  // For SyncRequest: whether an answer can be the one that was asked for. Any other one (half an answer, for
  // one) counts as a lost connection: the player hears of it, and the same request goes out again. Without it
  // every answer is taken but a web page.
  std::function<bool(const Value& answer)> isAnswer = {};

  // For SyncRequest: the form of a harmless request to the same address, which any working server answers. If
  // it does so while it has refused this one three times, or loses it again and again, the fault lies in this
  // one: it ends in `error`, and the queue goes on. Without a probe the player can only try again.
  Value probe = {};

  // For SyncRequest: after so many lost connections it ends in `error`, and the player goes on. For whoever
  // keeps what was asked, and can ask again later. 0: never; in a game that goes on without its server
  // (Settings::OFFLINE_BEHAVIOUR) after the first.
  int tries = 0;
};

// The game's only way to its servers.
//
//   Http::SyncRequest(Urls::LOBBY_URL(), fields, alive([this](const Value& answer) { show(answer); }));
//
// Fields are a map; the device's id ("gid") is added to it, and whoever holds the map sees that. A text goes
// out as it is. An answer is whatever the server has packed, or a text, but no web page: a hotel's network
// answers everything with one. Exactly one of the callbacks `complete`, `error` and `securityError` comes,
// between two frames. What errors bring is {type, status, text}; the status is 0 if no server was there.
class Http : public Lifetime {
 public:
  using Callback = std::function<void(const Value&)>;
  using Progress = HttpClient::OnProgress;

  // At once, beside all others.
  static void Request(std::string_view url, const Value& variables = {}, Callback complete = {},
                      Progress progress = {}, Callback error = {}, Callback securityError = {},
                      HttpOptions options = {});

  // The same with files.
  static void RequestMultipart(std::string_view url, const Value& variables = {},
                               const std::vector<HttpFile>& files = {}, Callback complete = {},
                               Progress progress = {}, Callback error = {}, Callback securityError = {},
                               HttpOptions options = {});

  // One after the other: the next request goes out when the answer to the one before it has been handled. A
  // lost connection is the player's to mend, whose button sends the same request again, as often as it takes
  // (but see HttpOptions).
  static void SyncRequest(std::string_view url, const Value& variables = {}, Callback complete = {},
                          Progress progress = {}, Callback error = {}, Callback securityError = {},
                          HttpOptions options = {});
  static std::size_t waitingSyncRequests();  // with the one under way
  static std::string newMark();              // HttpOptions::mark; nothing else has the same

  // Whether a server has answered, but said no.
  static bool isRefusal(const Value& answer);
  static bool isPage(std::string_view answer);

  // What is added to an address: version or time, network, language, device and platform, as far as the
  // address does not name them itself.
  static std::string getSuffix(std::string_view url);
  static std::string buildQuery(const Value& query, std::string_view separator = "&",
                                bool isNeedEscapeArgs = false);

  // Opens an address in the system's browser.
  static void navigateToUrl(std::string_view url, std::string_view window = {});

  // What was asked in this run, for whoever looks for a fault. Memory only: fields hold the player's key.
  struct LogEntry {
    std::int64_t startTime;  // Unix time in milliseconds
    std::string url;         // without the suffix
    Value variables;
    std::string result;  // how many bytes came, or what went wrong
  };
  static constexpr std::size_t REQUESTS_LOG_SIZE = 20;
  static const std::deque<LogEntry>& requestsLog();            // complete, oldest first
  static std::map<int, LogEntry>& notCompleatedRequestsLog();  // under way or failed, by number

 private:
  struct Call;
  using CallPtr = std::shared_ptr<Call>;
  struct Callbacks {
    Callback complete;
    Progress progress;
    Callback error, securityError;
  };

  static CallPtr makeRequest(std::string_view url, const Value& variables, Callbacks callbacks,
                             HttpOptions options);
  void processSyncQueue();
  void send(const CallPtr& call);
  void onReply(const CallPtr& call, const HttpReply& reply);
  void fail(const CallPtr& call, const HttpReply& reply);
  void askToTryAgain(const CallPtr& call, const HttpReply& reply);
  void probeServer(const CallPtr& call, const HttpReply& reply);
  void closeLogEntry(int id, std::string result);

  std::deque<CallPtr> _syncRequestsQueue;
  bool _isPumping = false;
  int _requestId = 0;
  std::deque<LogEntry> _requestsLog;
  std::map<int, LogEntry> _notCompleatedRequestsLog;
};

}  // namespace ravelo
