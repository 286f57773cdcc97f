#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Lifetime.h"

namespace ravelo {

class TextField;
struct HttpReply;

// Watches whether the setup server can be reached, for builds that go on without it
// (Settings::OFFLINE_BEHAVIOUR).
class HttpChecker : public Lifetime {
 public:
  // Always true in other builds: there the player mends a lost connection when something is asked for.
  static bool connectionAvailable();
  // Once it is known; in other builds at once.
  static void whenKnown(std::function<void()> call);

  // Asks the address once a second. FwEventType::HTTP_AVAILABLE or HTTP_NOT_AVAILABLE tells each result, and
  // the player sees a notice while there is no connection. Without an address it asks a page that is always
  // there.
  //
  // A hotel's network answers everything with a page of its own, so a web page is no server.
  static void start(std::string checkUrl);

 private:
  void check();
  bool isServer(const HttpReply& reply) const;
  void report(bool isAvailable);

  std::string _checkUrl;
  std::uint64_t _patience = 0;  // a timer
  std::optional<bool> _connectionAvailable;
  std::vector<std::function<void()>> _whenKnown;
  std::shared_ptr<TextField> _notice;
};

}  // namespace ravelo
