#pragma once

#include <optional>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"
#include "platform/files/KeyValueStore.h"

namespace ravelo {

// Counters and other small values that outlive the run, such as how many posts were made today.
// Until it is opened it holds nothing and keeps nothing.
class SharedObjectManager : public Lifetime {
 public:
  static void init(std::string_view identifier);
  static bool enabled();

  static bool hasData(std::string_view key);
  static Value getData(std::string_view key);  // null for an unknown key
  static void setData(std::string_view key, const Value& value);

 private:
  static SharedObjectManager& self();

  std::optional<KeyValueStore> _store;
};

}  // namespace ravelo
