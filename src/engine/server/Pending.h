/*
 * Lets code that needs transport, time, addresses and request backup compile before those headers
 * exist. Each block tests for its own header at compile time, so real and replacement classes can
 * be mixed. The replacements keep no state and do nothing.
 */
#pragma once
// Until these stand.
#include <functional>
#include <string>

#include "base/Value.h"
#if __has_include("engine/transport/Http.h")
#include "engine/transport/Http.h"
#else
namespace ravelo {
struct Http {
  using F = std::function<void(const Value&)>;
  // None of the callbacks is ever called, neither for success nor for failure, so whatever a
  // caller does in them doesn't happen.
  static void SyncRequest(const std::string&, const Value&, const F&, const F&, const F&, const F&) {}
  static void Request(const std::string&, const Value&, const F& = {}, const F& = {}, const F& = {},
                      const F& = {}) {}
};
}  // namespace ravelo
#endif
#if __has_include("engine/transport/Time.h")
#include "engine/transport/Time.h"
#else
namespace ravelo {
// Every time reads as 0, and updateTimes leaves it so.
struct Time {
  static int serverUnixTime() { return 0; }
  static void updateTimes(const Value&) {}
  static double parseDate(const std::string&) { return 0; }
  static double serverDate() { return 0; }
};
}  // namespace ravelo
#endif
#if __has_include("engine/setup/Urls.h")
#include "engine/setup/Urls.h"
#else
namespace ravelo {
struct Urls {
  static std::string LOBBY_URL() { return {}; }
  static std::string FRIENDS_INFO_URL() { return {}; }
  static std::string MESSAGES_URL() { return {}; }
};
}  // namespace ravelo
#endif
#if __has_include("engine/storage/RequestBackupService.h")
#include "engine/storage/RequestBackupService.h"
#else
namespace ravelo {
// Behaves as a queue that is always empty: appendLast drops the request, and length stays 0.
class RequestBackupService {
 public:
  explicit RequestBackupService(const std::string&) {}
  bool run() { return false; }
  int length() { return 0; }
  Value getRequest(int) { return {}; }
  void removeFirst() {}
  void appendLast(const Value&) {}
};
}  // namespace ravelo
#endif
