#include "engine/storage/DeviceCacheManager.h"

#include <algorithm>
#include <utility>

#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::uint64_t SPARE_BYTES = 2048;
constexpr const char *PACKS = "PACKS", *DEPOSITS = "DEPOSITS";

DeviceCacheManager& self() {
  return Run::get<DeviceCacheManager>();
}
const Folder& cache() {
  return Run::device().files().cache;
}

// Versions name folders, and they come from a server.
bool isFolderName(std::string_view version) {
  const auto isPlain = [](char letter) {
    return (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') ||
           (letter >= 'a' && letter <= 'z') || letter == '.' || letter == '_' || letter == '-';
  };
  return !version.empty() && version != "." && version != ".." && std::ranges::all_of(version, isPlain);
}

void save(const std::string& folder, std::string_view fileName, std::string bytes, bool force,
          DeviceCacheManager::WhenSaved whenSaved) {
  Run::device().worker().run(
      [cache = cache(), name = folder + "/" + std::string(fileName), bytes = std::move(bytes), force] {
        if (cache.exists(name) && !force) return DeviceCacheManager::FILE_NOT_SAVED_ALREADY_EXISTS;
        if (cache.freeSpace() < bytes.size() + SPARE_BYTES)
          return DeviceCacheManager::FILE_NOT_SAVED_NO_FREE_SPACE;
        return cache.write(name, bytes) ? DeviceCacheManager::FILE_SAVED
                                        : DeviceCacheManager::FILE_NOT_SAVED_IO_ERROR;
      },
      [whenSaved = std::move(whenSaved)](std::string_view result) {
        if (whenSaved) whenSaved(result);
      });
}

std::optional<std::string> read(const std::string& folder, std::string_view fileName, std::int64_t age) {
  const auto name = folder + "/" + std::string(fileName);
  const auto modified = cache().modified(name);
  if (!modified) return std::nullopt;
  // A clock that was set back says nothing about the age.
  const auto passed = Run::device().clock().unixMilliseconds() - *modified;
  return passed >= 0 && passed < age ? std::nullopt : cache().read(name);
}

}  // namespace

void DeviceCacheManager::init() {
  cache().makeFolder(PACKS);
  cache().makeFolder(DEPOSITS);
  self()._src = openVersion("SRC");
  self()._etc = openVersion("ETC");
}

std::string DeviceCacheManager::openVersion(const std::string& folder) {
  const auto setting = "VERSION_" + folder;
  const auto old = DeviceSettingsManager::getSetting(setting);
  auto version = Settings::getSetting(setting).toText();
  if (!isFolderName(version)) version = old;
  if (!isFolderName(version)) return folder;

  if (version != old) cache().removeTree(folder);
  DeviceSettingsManager::setSetting(setting, version);
  auto path = folder + "/" + version;
  cache().makeFolder(path);
  return path;
}

void DeviceCacheManager::saveFileSRC(std::string_view fileName, std::string bytes, bool force,
                                     WhenSaved whenSaved) {
  save(self()._src, fileName, std::move(bytes), force, std::move(whenSaved));
}
void DeviceCacheManager::saveFilePACKS(std::string_view fileName, std::string bytes, bool force,
                                       WhenSaved whenSaved) {
  save(PACKS, fileName, std::move(bytes), force, std::move(whenSaved));
}
void DeviceCacheManager::saveFileETC(std::string_view fileName, std::string bytes, bool force,
                                     WhenSaved whenSaved) {
  save(self()._etc, fileName, std::move(bytes), force, std::move(whenSaved));
}
void DeviceCacheManager::saveFileDEPOSITS(std::string_view fileName, std::string bytes, bool force,
                                          WhenSaved whenSaved) {
  save(DEPOSITS, fileName, std::move(bytes), force, std::move(whenSaved));
}

std::optional<std::string> DeviceCacheManager::readFileFromCache(std::string_view fileName,
                                                                 std::int64_t age) {
  for (const auto& folder : {std::string(PACKS), std::string(DEPOSITS), self()._src, self()._etc})
    if (auto content = read(folder, fileName, age)) return content;
  return std::nullopt;
}
std::optional<std::string> DeviceCacheManager::readFileSRC(std::string_view fileName, std::int64_t age) {
  return read(self()._src, fileName, age);
}
std::optional<std::string> DeviceCacheManager::readFilePACKS(std::string_view fileName, std::int64_t age) {
  return read(PACKS, fileName, age);
}
std::optional<std::string> DeviceCacheManager::readFileDEPOSITS(std::string_view fileName, std::int64_t age) {
  return read(DEPOSITS, fileName, age);
}

void DeviceCacheManager::removeFiles(std::string_view folderName, const std::vector<std::string>& fileNames) {
  const auto folder = cache().folder(folderName);
  for (const auto& name : fileNames)
    if (!folder.isFolder(name)) folder.remove(name);
}

}  // namespace ravelo
