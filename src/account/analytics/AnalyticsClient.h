#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Takes reports of analytics services to the game server, which keeps them. They go out together: at
// flush(), or a little later by themselves. Without a connection they wait; each arrives once. What is
// refused again and again by a server that answers others is given up.
class AnalyticsClient : public Lifetime {
 public:
  static AnalyticsClient& instance();

  // Kinds are the service's own: "event", "payment" ...
  void add(std::string_view service, std::string_view kind, const Value& content);
  void flush();

 private:
  void flushLater();
  void send();
  void finish();
  void tryLater(bool isRefused);

  Value _waiting = Value::list();
  // Under way. After a failure the very same request goes out again, so that the server knows it.
  Value _request;
  std::string _mark;
  bool _isSending = false;
  int _refusals = 0;
  std::uint64_t _timer = 0;
};

}  // namespace ravelo
