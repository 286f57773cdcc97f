#include "account/levels/ShownLevel.h"

#include <string>

#include "account/player/FwUser.h"
#include "base/Md5.h"
#include "engine/core/Framework.h"
#include "engine/storage/DeviceSettingsManager.h"

namespace ravelo {

namespace {

constexpr std::string_view SETTING = "shown_level";

// Another player on this device has been led elsewhere.
std::string entryFor(int level) {
  return std::to_string(level) + " " + md5(Framework::user().ExternalID());
}

}  // namespace

void ShownLevel::keep() {
  const auto entry = entryFor(Framework::user().Level());
  if (DeviceSettingsManager::getSetting(SETTING) != entry) DeviceSettingsManager::setSetting(SETTING, entry);
}

bool ShownLevel::isOneBehind() {
  return DeviceSettingsManager::getSetting(SETTING) == entryFor(Framework::user().Level() - 1);
}

}  // namespace ravelo
