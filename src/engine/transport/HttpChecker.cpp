#include "engine/transport/HttpChecker.h"

#include <utility>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Http.h"
#include "platform/display/Stage.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

constexpr const char* FALLBACK = "https://example.com/";
constexpr int INTERVAL = 1000;                              // milliseconds
constexpr int PATIENCE_AT_START = 3000, PATIENCE = 10'000;  // the player waits for the first report
constexpr double NOTICE_X = 400, NOTICE_WIDTH = 400, NOTICE_HEIGHT = 40;

}  // namespace

bool HttpChecker::connectionAvailable() {
  return CapabilitiesFW::isWEB() || !Settings::OFFLINE_BEHAVIOUR() ||
         Run::get<HttpChecker>()._connectionAvailable.value_or(false);
}

void HttpChecker::whenKnown(std::function<void()> call) {
  auto& checker = Run::get<HttpChecker>();
  if (connectionAvailable() || checker._connectionAvailable) return call();
  checker._whenKnown.push_back(std::move(call));
}

void HttpChecker::start(std::string checkUrl) {
  if (!Settings::MOBILE()) return;
  auto& checker = Run::get<HttpChecker>();
  checker._checkUrl = checkUrl.empty() ? FALLBACK : std::move(checkUrl);
  checker._notice =
      std::make_shared<TextField>(Framework::fonts(), NOTICE_WIDTH, NOTICE_HEIGHT, "NO NETWORK!!!");
  checker._notice->setX(NOTICE_X);
  checker._notice->setTouchable(false);
  Framework::stage().addChild(checker._notice);
  checker.check();
}

void HttpChecker::check() {
  auto& device = Run::device();
  const auto request = device.http().send(*this, {.method = HttpRequest::Method::GET, .url = _checkUrl},
                                          [this](const HttpReply& reply) {
                                            Run::device().timers().cancel(_patience);
                                            report(isServer(reply));
                                          });
  _patience =
      device.timers().callAfter(_connectionAvailable ? PATIENCE : PATIENCE_AT_START, alive([this, request] {
                                  Run::device().http().cancel(request);
                                  report(false);
                                }));
}

bool HttpChecker::isServer(const HttpReply& reply) const {
  if (!reply.isComplete() || _checkUrl == FALLBACK) return reply.isComplete();
  return !reply.body || !Http::isPage(*reply.body);
}

void HttpChecker::report(bool isAvailable) {
  _connectionAvailable = isAvailable;
  _notice->setVisible(!isAvailable);
  Framework::stage().addChild(_notice);  // on top of what has come since
  Run::device().timers().callAfter(INTERVAL, alive([this] { check(); }));
  Framework::dispatchEventWith(isAvailable ? FwEventType::HTTP_AVAILABLE : FwEventType::HTTP_NOT_AVAILABLE);
  for (const auto& call : std::exchange(_whenKnown, {}))
    call();
}

}  // namespace ravelo
