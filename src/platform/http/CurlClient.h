#pragma once

#include <memory>

#include "platform/http/HttpClient.h"
#include "platform/loop/Notices.h"

namespace ravelo {

// The real client: libcurl on a thread of its own, so that neither a name look-up nor a handshake holds up
// a frame.
class CurlClient : public HttpClient {
 public:
  explicit CurlClient(Notices& notices, HttpLimits limits = {});
  // Ends all requests without a callback.
  ~CurlClient() override;

  Id send(const Lifetime& owner, HttpRequest request, OnReply onReply, OnProgress onProgress = {}) override;
  void cancel(Id id) override;

 private:
  struct Engine;
  std::unique_ptr<Engine> _engine;
};

}  // namespace ravelo
