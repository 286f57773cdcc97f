#include "engine/transport/ExternalInterfaceManager.h"

#include "engine/device/MobileSetup.h"

namespace ravelo {

Value ExternalInterfaceManager::call(std::string_view method, const Value& arguments) {
  return MobileSetup::externalInterfaceCallFunction(method, arguments);
}

}  // namespace ravelo
