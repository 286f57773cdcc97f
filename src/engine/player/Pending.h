/*
 * Gives the player's code a DeviceSettingsManager: the real one if its header exists, otherwise
 * this replacement, which keeps settings and the user record in the run's memory only. It also
 * brings in the server's replacements.
 */
#pragma once
// Until these stand.
#include <map>
#include <string>
#include <string_view>

#include "base/Value.h"
#include "engine/core/Run.h"
#include "engine/server/Pending.h"
#if __has_include("engine/storage/DeviceSettingsManager.h")
#include "engine/storage/DeviceSettingsManager.h"
#else
namespace ravelo {
struct DeviceSettingsManager {
  std::map<std::string, std::string> s;
  Value vo;
  static void setSetting(const std::string& n, const std::string& v) {
    Run::get<DeviceSettingsManager>().s[n] = v;
  }
  // Reading an unknown name adds it to the map with an empty text and returns that.
  static std::string getSetting(const std::string& n) { return Run::get<DeviceSettingsManager>().s[n]; }
  static Value getUserVO() { return Run::get<DeviceSettingsManager>().vo; }
  static void saveUserVO(const Value& v) { Run::get<DeviceSettingsManager>().vo = v; }
};
}  // namespace ravelo
#endif
