#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// Downloaded files that the next run can use again. Those in SRC and ETC belong to a version of the game's
// content and go when the server announces another one.
//
// An age keeps one from reading what is still being written: a file changed less than so many milliseconds
// ago counts as missing.
class DeviceCacheManager {
 public:
  static constexpr std::string_view FILE_SAVED = "FILE_SAVED";
  static constexpr std::string_view FILE_NOT_SAVED_ALREADY_EXISTS = "FILE_NOT_SAVED_ALREADY_EXISTS";
  static constexpr std::string_view FILE_NOT_SAVED_NO_FREE_SPACE = "FILE_NOT_SAVED_NO_FREE_SPACE";
  static constexpr std::string_view FILE_NOT_SAVED_IO_ERROR = "FILE_NOT_SAVED_IO_ERROR";

  // Prepares the folders. Comes after the server's configuration and the device's settings.
  static void init();

  // No frame waits for the disk: the result, one of the above, comes later.
  using WhenSaved = std::function<void(std::string_view result)>;
  static void saveFileSRC(std::string_view fileName, std::string bytes, bool force = false,
                          WhenSaved whenSaved = {});
  static void saveFilePACKS(std::string_view fileName, std::string bytes, bool force = false,
                            WhenSaved whenSaved = {});
  static void saveFileETC(std::string_view fileName, std::string bytes, bool force = false,
                          WhenSaved whenSaved = {});
  static void saveFileDEPOSITS(std::string_view fileName, std::string bytes, bool force = false,
                               WhenSaved whenSaved = {});

  static std::optional<std::string> readFileFromCache(std::string_view fileName, std::int64_t age = 0);
  static std::optional<std::string> readFileSRC(std::string_view fileName, std::int64_t age = 0);
  static std::optional<std::string> readFilePACKS(std::string_view fileName, std::int64_t age = 0);
  static std::optional<std::string> readFileDEPOSITS(std::string_view fileName, std::int64_t age = 0);

  // Takes files out of a folder of the cache: "PACKS", or "SRC/s006" for one of a version.
  static void removeFiles(std::string_view folderName, const std::vector<std::string>& fileNames);

 private:
  static std::string openVersion(const std::string& folder);

  std::string _src = "SRC", _etc = "ETC";  // with the folder of the present version
};

}  // namespace ravelo
