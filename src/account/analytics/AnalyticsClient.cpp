#include "account/analytics/AnalyticsClient.h"

#include <utility>

#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int PATIENCE = 10'000;  // milliseconds
constexpr std::size_t MOST_WAITING = 1000;
constexpr int REFUSALS_TAKEN = 3;

}  // namespace

AnalyticsClient& AnalyticsClient::instance() {
  return Run::get<AnalyticsClient>();
}

void AnalyticsClient::add(std::string_view service, std::string_view kind, const Value& content) {
  if (_waiting.size() == MOST_WAITING) _waiting.removeAt(0);
  _waiting.push(Value::map({{"service", service}, {"kind", kind}, {"content", content}}));
  flushLater();
}

void AnalyticsClient::flushLater() {
  if (_timer != 0) return;
  _timer = Run::device().timers().callAfter(PATIENCE, alive([this] {
                                              _timer = 0;
                                              flush();
                                            }));
}

void AnalyticsClient::flush() {
  if (_isSending) return;
  if (!HttpChecker::connectionAvailable()) return flushLater();
  if (_request.isMissing()) {
    if (_waiting.size() == 0) return;
    const auto reports = std::exchange(_waiting, Value::list());
    _request = Value::map({{"ak", Framework::user().AuthKey()}, {"reports", Json::write(reports)}});
    _mark = Http::newMark();
  }
  send();
}

void AnalyticsClient::send() {
  _isSending = true;
  const auto onFailure = alive([this](const Value& report) { tryLater(report["status"].toInt() != 0); });
  HttpOptions options;
  options.useSuffix = false;
  options.mark = _mark;
  Http::Request(Urls::ANALYTICS_URL(), _request, alive([this](const Value&) { finish(); }), {}, onFailure,
                onFailure, std::move(options));
}

void AnalyticsClient::finish() {
  _isSending = false;
  _refusals = 0;
  _request = {};
  flush();  // what has come meanwhile
}

// Without a connection reports wait. A server that takes others' requests and refuses these will do so for
// ever.
void AnalyticsClient::tryLater(bool isRefused) {
  const Http::Callback wait = alive([this](const Value&) {
    _isSending = false;
    flushLater();
  });
  if (isRefused) ++_refusals;
  if (!isRefused || _refusals < REFUSALS_TAKEN) return wait({});
  Application::askLobby(
      "auth", Value::map(),
      alive([this, wait](const Value& answer) { answer.isMap() ? finish() : wait(answer); }), wait);
}

}  // namespace ravelo
