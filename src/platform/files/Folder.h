#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// A folder of the device and everything below it. Names are relative, with "/" between the parts
// ("packs/extra.pack"; "" is the folder itself). A name that would leave the folder (absolute, "..") counts
// as a file that does not exist and cannot be written.
//
// Nothing here throws: what fails gives none or false. Files that it writes are read by their owner alone.
class Folder {
 public:
  enum class Access { READ_ONLY, READ_WRITE };

  Folder() = default;  // nowhere: nothing exists, nothing can be written
  explicit Folder(std::filesystem::path path, Access access = Access::READ_WRITE);

  const std::filesystem::path& path() const { return _path; }
  // A folder below, as a folder of its own; it need not exist. Nowhere for a name that would leave this one.
  Folder folder(std::string_view name) const;

  bool exists(std::string_view name) const;
  bool isFolder(std::string_view name) const;
  std::vector<std::string> list(std::string_view name = "") const;    // by name, without "." and ".."
  std::optional<std::int64_t> modified(std::string_view name) const;  // Unix time in milliseconds
  std::optional<std::uint64_t> size(std::string_view name) const;
  std::uint64_t freeSpace() const;

  std::optional<std::string> read(std::string_view name) const;
  // Replaces the file as a whole, making the folders that it needs: whatever happens meanwhile, the file is
  // the old or the new one. To outlive a power cut it has to wait for the disk, up to a tenth of a second. A
  // file that only has to outlive the game may be empty after one.
  enum class Outlives { GAME, POWER_CUT };
  bool write(std::string_view name, std::string_view content, Outlives end = Outlives::POWER_CUT) const;
  // Writes a file that is not there yet. Of several windows that try it at the same time one succeeds, and
  // its file stands there as a whole when the others return.
  bool create(std::string_view name, std::string_view content) const;

  // Removes what killed games have left half written, here and below.
  void removePartials() const;

  bool makeFolder(std::string_view name) const;  // with those above it; true if it already exists
  bool remove(std::string_view name) const;      // a file or an empty folder
  bool removeTree(std::string_view name) const;  // with all it holds; a link is removed, not followed

  // The real place of a name; none for one that would leave the folder.
  std::optional<std::filesystem::path> resolve(std::string_view name) const;
  // The same, and none where nothing may be written.
  std::optional<std::filesystem::path> writable(std::string_view name) const;

 private:
  std::filesystem::path _path;
  Access _access = Access::READ_ONLY;
};

}  // namespace ravelo
