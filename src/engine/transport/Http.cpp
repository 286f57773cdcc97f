#include "engine/transport/Http.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/Amf3.h"
#include "base/MathUtils.h"
#include "base/Md5.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "base/Zlib.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"
#include "engine/start/Message.h"
#include "engine/transport/ExternalInterfaceManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int PUMP_INTERVAL = 100;  // milliseconds
constexpr int LOSSES_TAKEN = 3;     // before the server is probed
constexpr int PROBES = 3;           // that it has answered, and then lost the request all the same
constexpr int FIRST_ERROR_STATUS = 400, INSUFFICIENT_STORAGE = 507;
constexpr const char* MARK = "Idempotency-Key";
constexpr std::string_view IO_ERROR = "ioError", SECURITY_ERROR = "securityError";

Http& self() {
  return Run::get<Http>();
}

// Servers pack their answers. Some send plain text, or text as base64.
Value decode(const std::string& body, bool tryRepack) {
  const auto unpacked = Zlib::uncompress(body);
  if (unpacked)
    if (const auto read = Amf3::read(*unpacked)) return read.value;
  const auto text = Text::trim(unpacked ? *unpacked : body);
  if (!tryRepack || text == "true" || text == "false") return text;
  return StringUtils::B64Decode(text);
}

// Requests carry the player's key. Where the setup server is reached in a way that nobody can listen to, no
// configuration may lead to another.
bool canBeOverheard(const std::string& url) {
  return !Text::toLower(url).starts_with("https://") &&
         Text::toLower(Settings::SERVER_FOR_INITIAL_DATA()).starts_with("https://") && !isOwnMachine(url);
}

std::string describe(const HttpRequest& request, const char* divider = "\nvariables:") {
  return request.url + divider + request.body;
}

Value reportOf(const HttpReply& reply) {
  const bool isSecurity = reply.outcome == HttpReply::Outcome::SECURITY_ERROR;
  return Value::map({{"type", isSecurity ? SECURITY_ERROR : IO_ERROR},
                     {"status", reply.status},
                     {"text", reply.error.empty() ? "The server has sent no answer" : reply.error}});
}

}  // namespace

struct Http::Call {
  enum class State {
    WAITING,  // to be sent; after a lost connection, again
    SENT,     // and while the player is asked
    ANSWERED,
    FAILED,
  };

  int id = 0;
  std::string url;  // without the suffix
  HttpRequest request;
  Value variables;
  HttpOptions options;
  bool isSync = false;
  int losses = 0, refusals = 0;  // refusals come from a server that was there
  int answeredProbes = 0;        // in a row
  Callbacks callbacks;

  State state = State::WAITING;
  Value result;  // the answer, or a report of the error

  bool isAnswer(const Value& answer) const {
    return options.isAnswer ? options.isAnswer(answer) : !isPage(answer.text());
  }

  void deliver() {
    // What callbacks hold goes with them, so they leave this object before they run.
    const auto told = std::exchange(callbacks, {});
    const bool isSecurity = result["type"].text() == SECURITY_ERROR;
    const auto& callback = state == State::ANSWERED ? told.complete
                           : isSecurity             ? told.securityError
                                                    : told.error;
    if (callback) callback(result);
  }
};

void Http::Request(std::string_view url, const Value& variables, Callback complete, Progress progress,
                   Callback error, Callback securityError, HttpOptions options) {
  self().send(makeRequest(
      url, variables, {std::move(complete), std::move(progress), std::move(error), std::move(securityError)},
      std::move(options)));
}

void Http::RequestMultipart(std::string_view url, const Value& variables, const std::vector<HttpFile>& files,
                            Callback complete, Progress progress, Callback error, Callback securityError,
                            HttpOptions options) {
  auto fields = variables.isMap() ? variables : Value::map();
  fields.set("gid", Settings::FLASHVARS()["fv_gid"]);
  const auto content = HttpRequest::multipart(fields, files, "");
  std::string boundary;
  do  // until nothing that is sent looks like it
    boundary = std::to_string(MathUtils::rand(0, 100'000'000));
  while (content.find(boundary) != content.npos);

  if (!options.headers.isMap()) options.headers = Value::map();
  options.headers.set("Content-type", "multipart/form-data; boundary=" + boundary);
  options.tryRepack = false;
  Request(url, HttpRequest::multipart(fields, files, boundary), std::move(complete), std::move(progress),
          std::move(error), std::move(securityError), std::move(options));
}

void Http::SyncRequest(std::string_view url, const Value& variables, Callback complete, Progress progress,
                       Callback error, Callback securityError, HttpOptions options) {
  auto& http = self();
  if (!std::exchange(http._isPumping, true)) http.processSyncQueue();
  const auto call = makeRequest(
      url, variables, {std::move(complete), std::move(progress), std::move(error), std::move(securityError)},
      std::move(options));
  call->isSync = true;
  if (call->options.tries == 0 && Settings::OFFLINE_BEHAVIOUR()) call->options.tries = 1;
  http._syncRequestsQueue.push_back(call);
}

std::size_t Http::waitingSyncRequests() {
  return self()._syncRequestsQueue.size();
}

std::string Http::newMark() {
  auto& device = Run::device();
  return md5(device.identity().id() + std::to_string(device.clock().unixMilliseconds()) +
             std::to_string(MathUtils::random()));
}

bool Http::isRefusal(const Value& answer) {
  if (answer.has("success")) return !answer["success"].isSuccess();
  const bool isEmpty = answer.isNone() || (answer.isText() && answer.text().empty());
  return !isEmpty && !answer.isSuccess();  // a plain "false"
}

bool Http::isPage(std::string_view answer) {
  return Text::trimLeft(answer).starts_with('<');
}

// Making a request.

Http::CallPtr Http::makeRequest(std::string_view url, const Value& variables, Callbacks callbacks,
                                HttpOptions options) {
  Framework::dispatchEventWith(FwEventType::HTTP_REQUESTED,
                               Value::map({{"url", url}, {"variables", variables}}));
  auto& http = self();
  auto call = std::make_shared<Call>();
  call->id = ++http._requestId;
  call->url = url;
  call->callbacks = std::move(callbacks);
  call->variables = variables;

  auto& request = call->request;
  request.method = options.method;
  request.url = url;
  if (options.useSuffix && !options.isStranger) request.url += getSuffix(url);
  for (const auto& [name, value] : options.headers.entries())
    request.headers.emplace_back(name, value.toText());
  if (!options.isStranger)
    request.headers.emplace_back(MARK, options.mark.empty() ? newMark() : options.mark);

  if (variables.isText() && !variables.text().empty()) {
    request.body = variables.text();
  } else {
    if (!variables.isMap() && !variables.isList()) call->variables = Value::map();
    if (!options.isStranger) call->variables.set("gid", Settings::FLASHVARS()["fv_gid"]);
    const auto form = HttpRequest::form(call->variables);
    if (options.method == HttpRequest::Method::POST)
      request.body = form;
    else
      request.url += (request.url.find('?') == request.url.npos ? "?" : "&") + form;
  }
  call->options = std::move(options);

  const auto now = Run::device().clock().unixMilliseconds();
  http._notCompleatedRequestsLog[call->id] = {now, std::string(url), call->variables, ""};
  if (call->options.writeSuccessLog) Debug::log("Http::Request - Sending. url:" + describe(request));
  return call;
}

std::string Http::getSuffix(std::string_view url) {
  if (url.empty()) return {};
  const bool hasQuery = url.find('?') != url.npos;
  const auto query = hasQuery ? url.substr(url.find('?') + 1) : std::string_view();
  const auto named = Text::split(query.substr(0, query.find('?')), "&");

  std::string suffix;
  const auto add = [&](std::string_view name, std::string_view value, bool always = false) {
    const auto pair = std::string(name) + "=";
    if (!always && std::any_of(named.begin(), named.end(),
                               [&](std::string_view other) { return other.starts_with(pair); }))
      return;
    suffix += (suffix.empty() && !hasQuery ? "?" : "&") + pair + HttpRequest::percentEncode(value);
  };
  if (Settings::getSetting("SUPPRESS_CACHE", false).toFlag()) {
    add("t", std::to_string(Run::device().clock().unixMilliseconds()), true);
  } else {
    add("v", Versions::getVersion());
  }
  add("network", Settings::NETWORK());
  add("lang", Settings::LANGUAGE());
  add("udid", Settings::UDID());
  add("vendor", CapabilitiesFW::getVendor());
  return suffix;
}

std::string Http::buildQuery(const Value& query, std::string_view separator, bool isNeedEscapeArgs) {
  std::vector<std::string> pairs;
  for (const auto& [name, value] : query.entries()) {
    if (value.isNone()) continue;
    const auto text = value.toText();
    pairs.push_back(name + "=" + (isNeedEscapeArgs ? HttpRequest::percentEncode(text) : text));
  }
  return Text::join(pairs, separator);
}

void Http::navigateToUrl(std::string_view url, std::string_view window) {
  ExternalInterfaceManager::call("navigateToUrl", Value::list({url, window}));
}

// The queue.

void Http::processSyncQueue() {
  // Whatever a callback does, the queue goes on.
  Run::device().timers().callAfter(PUMP_INTERVAL, alive([this] { processSyncQueue(); }));
  while (!_syncRequestsQueue.empty()) {
    const auto next = _syncRequestsQueue.front();
    if (next->state == Call::State::WAITING) return send(next);
    if (next->state == Call::State::SENT) return;
    _syncRequestsQueue.pop_front();
    next->deliver();
  }
}

void Http::send(const CallPtr& call) {
  call->state = Call::State::SENT;
  if (canBeOverheard(call->request.url)) {
    HttpReply refusal;
    refusal.outcome = HttpReply::Outcome::SECURITY_ERROR;
    refusal.error = "The address is not safe";
    NextFrameEvent(alive([this, call, refusal] { onReply(call, refusal); }));
    return;
  }
  Run::device().http().send(
      *this, call->request, [this, call](const HttpReply& reply) { onReply(call, reply); },
      call->callbacks.progress);
}

// What comes back.

void Http::onReply(const CallPtr& call, const HttpReply& reply) {
  const bool isSilent = reply.isComplete() && !reply.body && call->options.isAnswer;
  const bool isLost = reply.outcome == HttpReply::Outcome::IO_ERROR || isSilent;
  if (call->isSync && isLost) return askToTryAgain(call, reply);
  if (!reply.isComplete() || !reply.body) return fail(call, reply);

  call->result = decode(*reply.body, call->options.tryRepack);
  if (!call->isAnswer(call->result)) return call->isSync ? askToTryAgain(call, reply) : fail(call, reply);

  closeLogEntry(call->id, std::to_string(reply.body->size()) + " bytes");
  if (call->options.writeSuccessLog)
    Debug::log("Http::Request - Respond success. url:" + describe(call->request));
  call->state = Call::State::ANSWERED;
  if (!call->isSync) call->deliver();
}

void Http::fail(const CallPtr& call, const HttpReply& reply) {
  call->result = reportOf(reply);
  const auto text = call->result["text"].toText();
  const bool isSecurity = reply.outcome == HttpReply::Outcome::SECURITY_ERROR;
  const bool isLostForm = !isSecurity && !call->variables.isText();
  Debug::error(std::string("Http::Request - ") + (isSecurity ? "SECURITY" : "IO") + "_ERROR. url:" +
               (isLostForm ? describe(call->request, "?") : describe(call->request)) + "\nerror:" + text);

  if (reply.isComplete())
    closeLogEntry(call->id, text);
  else if (const auto entry = _notCompleatedRequestsLog.find(call->id);
           entry != _notCompleatedRequestsLog.end())
    entry->second.result = text;
  call->state = Call::State::FAILED;
  if (!call->isSync) call->deliver();
}

// A lost request goes out again whenever the player says so. That ends with an answer, in an error after as
// many losses as its options allow, or in one where probeServer finds that the fault lies in the request.
void Http::askToTryAgain(const CallPtr& call, const HttpReply& reply) {
  if (++call->losses == call->options.tries) return fail(call, reply);
  // That is no fault of the request's: there may be room at any time.
  const bool isFull = reply.status == INSUFFICIENT_STORAGE;
  // An answer that was cut off on its way is none: what was asked for is done.
  if (!isFull && (reply.isComplete() || reply.status >= FIRST_ERROR_STATUS)) ++call->refusals;
  const auto tryAgain = alive([this, call, reply, isFull] {
    if (isFull || call->losses < LOSSES_TAKEN || call->options.probe.isMissing())
      call->state = Call::State::WAITING;
    else
      probeServer(call, reply);
  });
  if (isFull && isOwnMachine(call->url))
    Message::showError("DEVICE_IS_FULL", "ERROR", "BUTTON_TRY_AGAIN", tryAgain);
  else
    Message::showConnectionProblem(tryAgain);
}

// A server that is ill as a whole will be mended, and the request must not be lost until then. One that only
// stumbles over this request would do so for ever. What was merely lost may have been so by chance.
void Http::probeServer(const CallPtr& call, const HttpReply& reply) {
  const Callback tryAgain = alive([call](const Value&) {
    call->answeredProbes = 0;
    call->state = Call::State::WAITING;
  });
  Request(call->url, call->options.probe.clone(), alive([this, call, reply, tryAgain](const Value& answer) {
            if (!call->isAnswer(answer)) return tryAgain(answer);
            if (call->refusals >= LOSSES_TAKEN || ++call->answeredProbes == PROBES) return fail(call, reply);
            call->state = Call::State::WAITING;
          }),
          {}, tryAgain, tryAgain);
}

// The log of requests.

void Http::closeLogEntry(int id, std::string result) {
  auto entry = _notCompleatedRequestsLog.extract(id);
  if (!entry) return;
  entry.mapped().result = std::move(result);
  if (_requestsLog.size() == REQUESTS_LOG_SIZE) _requestsLog.pop_front();
  _requestsLog.push_back(std::move(entry.mapped()));
}

const std::deque<Http::LogEntry>& Http::requestsLog() {
  return self()._requestsLog;
}
std::map<int, Http::LogEntry>& Http::notCompleatedRequestsLog() {
  return self()._notCompleatedRequestsLog;
}

}  // namespace ravelo
