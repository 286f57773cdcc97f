#include "account/levels/ShownLevel.h"

#include <string>

#include "account/player/FwUser.h"
#include "base/Md5.h"
#include "engine/core/Framework.h"
#include "engine/storage/DeviceSettingsManager.h"

namespace ravelo {

namespace {

constexpr std::string_view SETTING = "shown_level";

// With the player: others who play on this device have been led to levels of their own.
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
