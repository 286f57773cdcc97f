#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// What the start needs before any server or asset pack: the settings of each platform, and texts.
class MobileSetup {
 public:
  MobileSetup();

  // Hands the settings of each platform to SettingsMobile.
  static void init();

  // A text of the first boxes. Keys are compared without case; a language that has none gets English.
  static std::string hardcodedToken(std::string_view key, std::string_view language);

  // Answers what the game asks of its host.
  static Value externalInterfaceCallFunction(std::string_view method, const Value& arguments = {});

 private:
  Value _tokens;
};

}  // namespace ravelo
