#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "base/Lifetime.h"

namespace ravelo {

class TextField;

// Watches whether the setup server can be reached, for builds that go on without it
// (Settings::OFFLINE_BEHAVIOUR).
class HttpChecker : public Lifetime {
 public:
  // Always true in other builds: there the player mends a lost connection when something is asked for.
  static bool connectionAvailable();
  static bool hasReported();  // until then there is none

  // Asks the address once a second. FwEventType::HTTP_AVAILABLE or HTTP_NOT_AVAILABLE tells each result, and
  // the player sees a notice while there is no connection. Without an address it asks a page that is always
  // there.
  static void start(std::string checkUrl);

 private:
  void check();
  void report(bool isAvailable);

  std::string _checkUrl;
  std::uint64_t _patience = 0;  // a timer
  std::optional<bool> _connectionAvailable;
  std::shared_ptr<TextField> _notice;
};

}  // namespace ravelo
