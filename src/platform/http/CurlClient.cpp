/*
 * Runs all requests on one network thread with curl's multi interface and returns their replies as
 * notices. send() keeps the callbacks as a ticket and queues a Transfer; the network thread picks
 * it up in takeOrders, works on it in `running` and ends it in finish(), whose notice finds the
 * ticket again by its id. cancel() removes the ticket at once, so a late reply finds nobody. Only
 * the two lists of orders are shared under the mutex. The tickets have no lock, so notices must
 * run on the thread that calls send() and cancel().
 */
#include "platform/http/CurlClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include "base/Text.h"

namespace ravelo {

namespace {

using SteadyClock = std::chrono::steady_clock;
using std::chrono::milliseconds;

// Where frames wait for answers, a server that is silent for so long is waited for no more.
constexpr std::chrono::seconds SILENCE(10);

struct FreeList {
  void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
struct FreeTransfer {
  void operator()(CURL* transfer) const { curl_easy_cleanup(transfer); }
};

// The callbacks of requests under way. They belong to the game's thread, which may drop them at any time.
struct Ticket {
  // Once this has expired, neither callback is called any more.
  std::weak_ptr<const void> life;
  HttpClient::OnReply onReply;
  HttpClient::OnProgress onProgress;
};
using Tickets = std::map<HttpClient::Id, Ticket>;

// One request on the network thread.
struct Transfer {
  HttpClient::Id id = 0;
  HttpRequest request;
  std::weak_ptr<const void> life;
  Notices::Errand errand;
  bool wantsProgress = false;
  // A copy of the limit, because onBody gets to see nothing but the Transfer.
  std::size_t maxReply = 0;

  std::unique_ptr<CURL, FreeTransfer> curl;
  std::unique_ptr<curl_slist, FreeList> headers;
  // curl keeps pointers to this buffer, to the request's body and to the Transfer itself, so a
  // Transfer must not move: the lists hold it by unique_ptr.
  char problem[CURL_ERROR_SIZE] = "";
  std::string body;
  bool isTooLarge = false;
  curl_off_t sent = 0, received = 0, total = 0;
  SteadyClock::time_point start = SteadyClock::now();
  // When bytes last moved in either direction; the idle limit counts from here.
  SteadyClock::time_point lastSign = start;
  SteadyClock::time_point lastProgress{};
  // The size of the body at the last progress notice.
  std::size_t reported = 0;

  bool isTooSlow(SteadyClock::time_point now, const HttpLimits& limits) const {
    const std::chrono::duration<double> waited = now - start;
    // Both directions count together. With `slowest` at 1000, a request that is 20 seconds old
    // needs 20000 bytes, but it is judged only once `patience` has passed.
    return waited >= limits.patience &&
           static_cast<double>(sent + received) < waited.count() * limits.slowest;
  }
};

std::string withoutLineBreaks(std::string text) {
  // A line break in a value would start another header, and a zero would cut the text short at
  // c_str().
  std::erase_if(text, [](char letter) { return letter == '\r' || letter == '\n' || letter == '\0'; });
  return text;
}

std::size_t onBody(char* bytes, std::size_t, std::size_t length, void* user) {
  auto& transfer = *static_cast<Transfer*>(user);
  transfer.lastSign = SteadyClock::now();
  // Tested before anything is added, so the body never outgrows the limit. Taking fewer bytes than
  // offered makes curl end the transfer with an error, and the flag tells replyOf the true reason.
  transfer.isTooLarge = transfer.body.size() + length > transfer.maxReply;
  if (transfer.isTooLarge) return 0;
  transfer.body.append(bytes, length);
  return length;
}

std::size_t onHeader(char*, std::size_t, std::size_t length, void* user) {
  // Headers only count as a sign of life; their text is not kept.
  static_cast<Transfer*>(user)->lastSign = SteadyClock::now();
  return length;
}

int onTransferInfo(void* user, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t sent) {
  auto& transfer = *static_cast<Transfer*>(user);
  // curl calls this also while nothing moves, so only changed counts are a sign of life.
  if (sent != transfer.sent || received != transfer.received) transfer.lastSign = SteadyClock::now();
  transfer.sent = sent;
  transfer.received = received;
  transfer.total = total;
  return 0;
}

void setUp(Transfer& transfer) {
  const HttpRequest& request = transfer.request;
  CURL* curl = curl_easy_init();
  transfer.curl.reset(curl);

  // Leads collectFinished from curl's handle back to the Transfer.
  curl_easy_setopt(curl, CURLOPT_PRIVATE, &transfer);
  curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, transfer.problem);
  curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
  // Requests carry the player's key: what began safely stays so.
  const bool isSafe = request.url.size() > 5 && curl_strnequal(request.url.c_str(), "https", 5) != 0;
  curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, isSafe ? "https" : "http,https");
  curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
  curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
  curl_easy_setopt(curl, CURLOPT_NOPROXY, "localhost,127.0.0.1,::1");
  // Signals would concern the whole program, and curl runs beside the game's thread here.
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, 86'400L);  // the idle limit covers it
  curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);           // a cancelled name look-up holds up nobody

  curl_slist* headers = curl_slist_append(nullptr, "Expect:");  // no second round trip before a body
  const auto add = [&headers](const std::string& name, const std::string& value) {
    headers = curl_slist_append(headers, withoutLineBreaks(name + ": " + value).c_str());
  };
  if (request.method == HttpRequest::Method::POST) {
    curl_easy_setopt(curl, CURLOPT_POST, 1L);
    // With its size given, a body may contain zero bytes.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    // curl doesn't copy the body; it stays in the transfer's request until the end.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());
    // A content type among the caller's headers wins, in whatever case it is written.
    const bool isNamed = std::any_of(request.headers.begin(), request.headers.end(), [](const auto& header) {
      return Text::toLower(header.first) == "content-type";
    });
    if (!isNamed) add("Content-Type", request.contentType);
  }
  for (const auto& [name, value] : request.headers)
    add(name, value);
  // curl uses the list without copying it, so it has to live as long as the transfer.
  transfer.headers.reset(headers);
  curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);

  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, onBody);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, onHeader);
  curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, onTransferInfo);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
  // Without this curl would never call onTransferInfo.
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
}

bool isSecurityProblem(CURLcode code) {
  switch (code) {
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_ISSUER_ERROR:
    case CURLE_SSL_INVALIDCERTSTATUS:
    case CURLE_SSL_CACERT_BADFILE:
    // Also what curl reports when a request that began with https is redirected to http.
    case CURLE_UNSUPPORTED_PROTOCOL:
      return true;
    default:
      return false;
  }
}

HttpReply replyOf(Transfer& transfer, CURLcode code) {
  using Outcome = HttpReply::Outcome;
  HttpReply reply;
  long status = 0;
  curl_easy_getinfo(transfer.curl.get(), CURLINFO_RESPONSE_CODE, &status);
  reply.status = static_cast<int>(status);

  if (code != CURLE_OK) {
    reply.outcome = isSecurityProblem(code) ? Outcome::SECURITY_ERROR : Outcome::IO_ERROR;
    // The most exact reason first: for a reply that is too large curl itself would only report a
    // failed write. What had arrived of the body is not passed on.
    reply.error = transfer.isTooLarge ? "The reply is too large"
                  : *transfer.problem ? transfer.problem
                                      : curl_easy_strerror(code);
    return reply;
  }
  // By the rules of HTTP these two carry no body.
  const bool hasBody = status != 204 && status != 304;
  if (hasBody) reply.body = std::move(transfer.body);
  // Redirects have been followed by now, so what is left below 400, such as 304, counts as
  // complete. Other replies keep their status and body beside the error.
  if (status >= 200 && status < 400) {
    reply.outcome = Outcome::COMPLETE;
  } else {
    reply.error = "The server answered with status " + std::to_string(status);
  }
  return reply;
}

}  // namespace

struct CurlClient::Engine {
  Engine(Notices& output, HttpLimits someLimits) : notices(output), limits(someLimits) {}

  ~Engine() {
    // Set before the wake-up, or the thread could go back to sleep for up to a minute. Only after
    // join() may this thread touch `running`, whose handles must go before `multi`.
    isStopping = true;
    if (thread.joinable()) {
      curl_multi_wakeup(multi);
      thread.join();
    }
    running.clear();
    if (multi) curl_multi_cleanup(multi);
  }

  // On the game's thread.
  void startThread() {
    if (thread.joinable()) return;
    // Static, so that it happens once in the program, however many clients there are.
    static const CURLcode isReady = curl_global_init(CURL_GLOBAL_DEFAULT);
    static_cast<void>(isReady);
    // Before the thread starts, as its first round already uses it.
    multi = curl_multi_init();
    thread = std::thread([this] { work(); });
  }

  void wake() {
    // Null until the first request has started the thread.
    if (multi) curl_multi_wakeup(multi);
  }

  // On the network thread.
  void work() {
    while (!isStopping) {
      takeOrders();
      int count = 0;
      curl_multi_perform(multi, &count);
      collectFinished();
      endSilent();
      // With nothing under way only new orders matter, and they wake the thread. Otherwise it
      // looks at the time limits at least every 50 milliseconds. A wake-up that comes before the
      // poll isn't lost: the poll then returns at once.
      const auto patience = running.empty() ? milliseconds(60'000) : milliseconds(50);
      curl_multi_poll(multi, nullptr, 0, static_cast<int>(patience.count()), nullptr);
    }
    for (const auto& [id, transfer] : running)
      curl_multi_remove_handle(multi, transfer->curl.get());
  }

  void takeOrders() {
    std::vector<std::unique_ptr<Transfer>> toStart;
    std::vector<Id> toCancel;
    {
      const std::lock_guard lock(mutex);
      // Swapped out, so that the lock is held only briefly and send() hardly waits.
      toStart.swap(started);
      toCancel.swap(cancelled);
    }
    for (auto& transfer : toStart) {
      // Of "lobby.php" alone a server's name would be made, and looked for.
      if (transfer->request.url.find("://") == std::string::npos) {
        HttpReply reply;
        reply.error = "The address names no server";
        finish(*transfer, std::move(reply));
        continue;
      }
      setUp(*transfer);
      // The time spent in the queue doesn't count against the limits.
      transfer->start = transfer->lastSign = SteadyClock::now();
      curl_multi_add_handle(multi, transfer->curl.get());
      running.emplace(transfer->id, std::move(transfer));
    }
    // After the starts: a request that was sent and cancelled within one round is then found and
    // dropped.
    for (const Id id : toCancel)
      drop(id);
  }

  void drop(Id id) {
    const auto found = running.find(id);
    // Finished in the meantime, or never started.
    if (found == running.end()) return;
    // curl must let go of the handle before erase() frees it.
    curl_multi_remove_handle(multi, found->second->curl.get());
    running.erase(found);
  }

  void collectFinished() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
      if (message->msg != CURLMSG_DONE) continue;
      Transfer* transfer = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
      // The result is read before finish() removes the handle, after which the message is no
      // longer valid.
      finish(*transfer, replyOf(*transfer, message->data.result));
    }
  }

  void endSilent() {
    const auto now = SteadyClock::now();
    for (auto next = running.begin(); next != running.end();) {
      // Steps on first, because finish() erases this entry from the map.
      Transfer& transfer = *(next++)->second;
      if (transfer.life.expired()) {
        finish(transfer, {});  // nobody hears it, but its callbacks go
      } else if (now - transfer.lastSign >= limits.idle) {
        HttpReply reply;
        reply.error = "The server has been silent for too long";
        finish(transfer, std::move(reply));
      } else if (transfer.isTooSlow(now, limits)) {
        HttpReply reply;
        reply.error = "The reply comes too slowly";
        finish(transfer, std::move(reply));
      } else if (transfer.wantsProgress) {
        reportProgress(transfer, now);
      }
    }
  }

  void reportProgress(Transfer& transfer, SteadyClock::time_point now) {
    constexpr milliseconds EVERY(33);
    // At most one notice in 33 milliseconds, and none unless the body has grown.
    if (transfer.body.size() == transfer.reported || now - transfer.lastProgress < EVERY) return;
    transfer.lastProgress = now;
    transfer.reported = transfer.body.size();
    const auto received = static_cast<std::size_t>(transfer.received);
    // Keeps a negative count from becoming a huge unsigned one.
    const auto total = static_cast<std::size_t>(std::max<curl_off_t>(transfer.total, 0));
    // The notice may run after the client is gone, so it holds the tickets only weakly and looks
    // the request up anew.
    notices.post([waiting = std::weak_ptr(tickets), id = transfer.id, received, total] {
      const auto all = waiting.lock();
      if (!all) return;
      const auto found = all->find(id);
      if (found == all->end() || found->second.life.expired()) return;
      const OnProgress onProgress = found->second.onProgress;  // it may cancel its own request
      onProgress(received, total);
    });
  }

  void finish(Transfer& transfer, HttpReply reply) {
    transfer.errand.end([waiting = std::weak_ptr(tickets), id = transfer.id, reply = std::move(reply)] {
      const auto all = waiting.lock();
      if (!all) return;
      // Taken out before the call: the callback may then send or cancel freely, and no request is
      // answered twice.
      const auto found = all->extract(id);
      if (found && found.mapped().onReply && !found.mapped().life.expired()) found.mapped().onReply(reply);
    });
    // Comes last, as it destroys a running transfer, and `transfer` with it. One refused in
    // takeOrders isn't in the map and stays with its caller.
    drop(transfer.id);
  }

  Notices& notices;
  const HttpLimits limits;
  // Owned here alone; the notices tell by it whether the client still lives.
  std::shared_ptr<Tickets> tickets = std::make_shared<Tickets>();
  Id lastId = 0;

  CURLM* multi = nullptr;
  std::thread thread;
  std::atomic<bool> isStopping = false;
  std::map<Id, std::unique_ptr<Transfer>> running;  // the network thread's own

  std::mutex mutex;  // guards the orders
  std::vector<std::unique_ptr<Transfer>> started;
  std::vector<Id> cancelled;
};

CurlClient::CurlClient(Notices& notices, HttpLimits limits)
    : _engine(std::make_unique<Engine>(notices, limits)) {}

// Defined here, where Engine is complete and can be destroyed.
CurlClient::~CurlClient() = default;

HttpClient::Id CurlClient::send(const Lifetime& owner, HttpRequest request, OnReply onReply,
                                OnProgress onProgress) {
  Engine& engine = *_engine;
  engine.startThread();

  auto transfer = std::make_unique<Transfer>();
  transfer->id = ++engine.lastId;
  transfer->request = std::move(request);
  transfer->life = owner.life();
  transfer->errand = engine.notices.begin(owner.life(), SILENCE);
  transfer->wantsProgress = static_cast<bool>(onProgress);
  transfer->maxReply = engine.limits.replyBytes;
  // In place before the network thread can see the request. The callbacks stay on this side; the
  // Transfer only knows whether progress is wanted.
  engine.tickets->emplace(transfer->id, Ticket{owner.life(), std::move(onReply), std::move(onProgress)});
  {
    const std::lock_guard lock(engine.mutex);
    engine.started.push_back(std::move(transfer));
  }
  engine.wake();
  // Read without the lock, since only send() changes it.
  return engine.lastId;
}

void CurlClient::cancel(Id id) {
  // Takes effect at once, even if the reply's notice is already on its way. An id that is unknown
  // or already answered changes nothing.
  const auto ticket = _engine->tickets->extract(id);
  if (!ticket) return;
  {
    const std::lock_guard lock(_engine->mutex);
    _engine->cancelled.push_back(id);
  }
  _engine->wake();
}

}  // namespace ravelo
