#include "platform/files/Folder.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <memory>
#include <random>

#ifdef _WIN32
#include <io.h>
#else
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#endif

namespace ravelo {

namespace fs = std::filesystem;

namespace {

// A file on its way to its name. Two windows may write the same one, so each has its own.
constexpr std::string_view PARTIAL = ".partial";
constexpr std::chrono::hours LONGEST_WRITING(1);

fs::path partialOf(fs::path path) {
  path += "." + std::to_string(std::random_device()());
  path += PARTIAL;
  return path;
}

fs::path pathOf(std::string_view name) {
  return std::u8string(name.begin(), name.end());
}

std::string nameOf(const fs::path& path) {
  const auto name = path.filename().u8string();
  return {name.begin(), name.end()};
}

bool isSafePart(std::string_view part) {
  if (part.empty() || part == "." || part == "..") return false;
#ifdef _WIN32
  constexpr std::string_view FORBIDDEN("\\:\0", 3);
#else
  constexpr std::string_view FORBIDDEN("\0", 1);
#endif
  return part.find_first_of(FORBIDDEN) == part.npos;
}

// Waits until the content is on the disk: after a power cut a renamed file could else be empty.
bool synchronize(std::FILE* file) {
  if (std::fflush(file) != 0) return false;
#ifdef _WIN32
  return _commit(_fileno(file)) == 0;
#else
  return fsync(fileno(file)) == 0;
#endif
}

void synchronizeFolder(const fs::path& folder) {
#ifndef _WIN32
  const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return;
  fsync(handle);
  close(handle);
#endif
}

bool writeAll(const fs::path& path, std::string_view content, Folder::Outlives end) {
#ifdef _WIN32
  std::FILE* file = _wfopen(path.c_str(), L"wb");
#else
  const int handle = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, S_IRUSR | S_IWUSR);
  std::FILE* file = handle < 0 ? nullptr : fdopen(handle, "wb");
#endif
  if (!file) return false;
  const bool isWritten = std::fwrite(content.data(), 1, content.size(), file) == content.size() &&
                         (end == Folder::Outlives::GAME || synchronize(file));
  return std::fclose(file) == 0 && isWritten;
}

}  // namespace

Folder::Folder(fs::path path, Access access) : _path(std::move(path)), _access(access) {}

std::optional<fs::path> Folder::resolve(std::string_view name) const {
  if (_path.empty()) return std::nullopt;
  fs::path found = _path;
  while (!name.empty()) {
    const std::size_t end = std::min(name.find('/'), name.size());
    const std::string_view part = name.substr(0, end);
    if (!isSafePart(part)) return std::nullopt;
    found /= pathOf(part);
    name.remove_prefix(std::min(end + 1, name.size()));
  }
  return found;
}

std::optional<fs::path> Folder::writable(std::string_view name) const {
  return _access == Access::READ_WRITE ? resolve(name) : std::nullopt;
}

Folder Folder::folder(std::string_view name) const {
  const auto path = resolve(name);
  return path ? Folder(*path, _access) : Folder();
}

bool Folder::exists(std::string_view name) const {
  std::error_code error;
  const auto path = resolve(name);
  return path && fs::exists(*path, error);
}

bool Folder::isFolder(std::string_view name) const {
  std::error_code error;
  const auto path = resolve(name);
  return path && fs::is_directory(*path, error);
}

std::vector<std::string> Folder::list(std::string_view name) const {
  std::vector<std::string> names;
  const auto path = resolve(name);
  if (!path) return names;
  std::error_code error;
  for (fs::directory_iterator entry(*path, error), end; !error && entry != end; entry.increment(error))
    if (const std::string found = nameOf(entry->path()); !found.ends_with(PARTIAL)) names.push_back(found);
  std::sort(names.begin(), names.end());
  return names;
}

std::optional<std::int64_t> Folder::modified(std::string_view name) const {
  const auto path = resolve(name);
  if (!path) return std::nullopt;
  std::error_code error;
  const auto time = fs::last_write_time(*path, error);
  if (error) return std::nullopt;
  using namespace std::chrono;
  return duration_cast<milliseconds>(file_clock::to_sys(time).time_since_epoch()).count();
}

std::optional<std::uint64_t> Folder::size(std::string_view name) const {
  const auto path = resolve(name);
  if (!path) return std::nullopt;
  std::error_code error;
  const auto size = fs::file_size(*path, error);
  return error ? std::nullopt : std::optional<std::uint64_t>(size);
}

std::uint64_t Folder::freeSpace() const {
  std::error_code error;
  fs::path existing = _path;
  while (!existing.empty() && existing != existing.parent_path() && !fs::exists(existing, error))
    existing = existing.parent_path();
  const auto space = fs::space(existing, error);
  return error ? 0 : space.available;
}

std::optional<std::string> Folder::read(std::string_view name) const {
  const auto length = size(name);  // none for a folder, too
  if (!length) return std::nullopt;
  std::ifstream file(*resolve(name), std::ios::binary);
  std::string content(*length, '\0');
  if (!file.read(content.data(), static_cast<std::streamsize>(content.size()))) return std::nullopt;
  return content;
}

bool Folder::write(std::string_view name, std::string_view content, Outlives end) const {
  const auto path = writable(name);
  if (!path || name.empty()) return false;
  std::error_code error;
  fs::create_directories(path->parent_path(), error);

  const bool isNew = !fs::exists(*path, error);
  const auto partial = partialOf(*path);
  if (writeAll(partial, content, end)) {
    fs::rename(partial, *path, error);
    if (!error) {
      // If a power cut undoes the change, the old file is still there.
      if (isNew && end == Outlives::POWER_CUT) synchronizeFolder(path->parent_path());
      return true;
    }
  }
  fs::remove(partial, error);
  return false;
}

bool Folder::create(std::string_view name, std::string_view content) const {
  const auto path = writable(name);
  if (!path || name.empty()) return false;
  std::error_code error;
  if (fs::exists(*path, error)) return false;
  fs::create_directories(path->parent_path(), error);

  const auto partial = partialOf(*path);
  bool isCreated = writeAll(partial, content, Outlives::POWER_CUT);
  if (isCreated) {
    fs::create_hard_link(partial, *path, error);  // unlike a new name, it never replaces another's file
    isCreated = !error;
  }
  fs::remove(partial, error);
  if (isCreated) synchronizeFolder(path->parent_path());
  return isCreated;
}

void Folder::removePartials() const {
  if (_access == Access::READ_ONLY) return;
  std::error_code error;
  const auto oldest = fs::file_time_type::clock::now() - LONGEST_WRITING;  // another window may be writing
  for (fs::recursive_directory_iterator entry(_path, error), end; !error && entry != end;
       entry.increment(error)) {
    std::error_code unreadable;
    if (nameOf(entry->path()).ends_with(PARTIAL) && entry->last_write_time(unreadable) < oldest &&
        !unreadable)
      fs::remove(entry->path(), unreadable);
  }
}

bool Folder::makeFolder(std::string_view name) const {
  const auto path = writable(name);
  if (!path) return false;
  std::error_code error;
  fs::create_directories(*path, error);
  return fs::is_directory(*path, error);
}

bool Folder::remove(std::string_view name) const {
  const auto path = writable(name);
  std::error_code error;
  return path && fs::remove(*path, error);
}

bool Folder::removeTree(std::string_view name) const {
  const auto path = writable(name);
  if (!path) return false;
  std::error_code error;
  const auto count = fs::remove_all(*path, error);
  return !error && count > 0;
}

}  // namespace ravelo
