#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/EventDispatcher.h"
#include "base/Lifetime.h"
#include "base/Value.h"
#include "platform/files/Folder.h"

namespace ravelo {

// What the game keeps on the device from run to run: a few named texts in settings.xml, and whole documents.
// Every change is written at once (platform/files/Disk.h).
//
// The player's auth key is none of it. It lives in the device's credential store, and in files its place is
// empty.
class DeviceSettingsManager : public Lifetime {
 public:
  // Opening. The ready event comes inside `init`, on a dispatcher of its own.
  static constexpr std::string_view EVENT_DEVICE_SETTINGS_INITED =
      "DeviceSettingsManager::EVENT_DEVICE_SETTINGS_INITED";
  static EventDispatcher& eventDispatcher();
  static void setDirectoryType(Folder folder);  // the device's documents unless set
  // With a name the files stand in <name>/documents/.
  static void init(std::string_view customFolder = {});

  // Named texts; "" for one that is not there.
  static std::string getSetting(std::string_view name);
  static void setSetting(std::string_view name, std::string_view value);
  static void deleteSetting(std::string_view name);
  static Value getAllSettings();
  static void clearAllSettings();
  static void resetSettingsToDefault();  // as on the first start; the ready event comes again

  // Documents belong to a server, and each server has a folder of its own. Until one has a name they stand
  // beside the settings, where older versions have left them; the first one that has a name gets those.
  static void openServer(std::string_view name);
  static std::vector<std::string> servers();  // those that have a folder
  static const Folder& documents();
  static constexpr const char* WAITING = "waiting";  // a folder there: what the server has yet to hear

  // Null for one that is missing or unreadable. All but the record may also be given as JSON text.
  static Value getGameConfig();
  static Value getGameConfig(const std::string& server);
  static void saveGameConfig(const Value& data);
  static Value getGameData();
  static void saveGameData(const Value& data);
  static Value getUserAuthData();
  static void saveUserAuthData(const Value& data);
  static Value getUserData();  // an account with the server's time
  static void saveUserData(const Value& data);
  static Value getUserVO();  // the player's record
  static void saveUserVO(const Value& record);
  static void copyNextUserVO();  // the next record outlives a power cut

 private:
  using Setting = std::pair<std::string, std::string>;

  void open();
  std::string* find(std::string_view name);
  void writeSettings() const;
  static std::string toXml(const std::vector<Setting>& settings);
  static void writeFile(const Folder& folder, const std::string& name, std::string content,
                        Folder::Outlives end = Folder::Outlives::POWER_CUT);
  static Value readDocument(const Folder& folder, const std::string& name);
  static void writeDocument(const std::string& name, const Value& document);

  EventDispatcher _eventDispatcher;
  std::optional<Folder> _baseFolder;
  Folder _folder, _documents;
  std::vector<Setting> _settings;  // the newest first
  std::int64_t _nextCopy = 0;      // of the record, by the device's clock
};

}  // namespace ravelo
