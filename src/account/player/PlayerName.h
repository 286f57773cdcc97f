#pragma once

#include <string>
#include <string_view>

namespace ravelo {

// By what name the setup server knows this device's player: "id|network". A new one knows a guest by the
// device. Whatever it calls the player then counts for this server alone.
class PlayerName {
 public:
  static std::string get();
  static void keep(std::string_view name);

  static std::string ofDevice();
};

}  // namespace ravelo
