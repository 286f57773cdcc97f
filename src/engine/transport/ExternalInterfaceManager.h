#pragma once

#include <string_view>

#include "base/Value.h"

namespace ravelo {

// The game's host: the page around it on the web, the device for an application. It knows few words:
// "navigateToUrl", "applicationReady", "getPermissions". Any other is answered with "".
class ExternalInterfaceManager {
 public:
  static Value call(std::string_view method, const Value& arguments = {});
};

}  // namespace ravelo
