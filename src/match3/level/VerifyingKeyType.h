#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

class Match3EventDispatcher;

// Reads one map of a level description. It never fails: a bad or missing value is reported on the bus and
// something usable comes back. Keys are literals: it remembers which ones were asked for.
class VerifyingKeyType {
 public:
  VerifyingKeyType(const Value& map, Match3EventDispatcher& bus);

  bool has(std::string_view key) const;  // neither missing nor null
  std::string getAsString(std::string_view key) const;
  double getAsNumber(std::string_view key, double fallback = std::numeric_limits<double>::quiet_NaN()) const;
  int getAsInt(std::string_view key) const;
  bool getAsBool(std::string_view key) const;
  Value getAsArray(std::string_view key) const;  // null when it is no list
  Value getAsObject(std::string_view key) const;

  std::vector<std::string> unread() const;  // the keys that nobody has asked for

 private:
  void approve(bool value, std::string_view message, std::string_view key = {}) const;

  Value _map;
  Match3EventDispatcher& _bus;
  mutable std::vector<std::string_view> _asked;
};

}  // namespace ravelo
