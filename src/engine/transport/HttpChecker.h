#pragma once

#include <memory>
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

  // Asks the address once a second. FwEventType::HTTP_AVAILABLE or HTTP_NOT_AVAILABLE tells each result, and
  // the player sees a notice while there is no connection.
  static void start(std::string checkUrl);

 private:
  void check();
  void report(bool isAvailable);

  std::string _checkUrl;
  bool _connectionAvailable = false;
  std::shared_ptr<TextField> _notice;
};

}  // namespace ravelo
