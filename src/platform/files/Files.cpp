#include "platform/files/Files.h"

#include <SDL_filesystem.h>

#include <cstdlib>
#include <memory>

namespace ravelo {

namespace fs = std::filesystem;

namespace {

struct Free {
  void operator()(char* text) const { SDL_free(text); }
};

// Where players' programs keep such things, by the rules of the system.
fs::path userFolder(const char* variable, const char* belowHome) {
  if (const char* folder = std::getenv(variable); folder && *folder == '/') return folder;
  if (const char* home = std::getenv("HOME"); home && *home) return fs::path(home) / belowHome;
  return fs::temp_directory_path();
}

}  // namespace

Files Files::ofDevice(std::string_view gameName) {
  const std::unique_ptr<char, Free> program(SDL_GetBasePath());
  const std::string name(gameName);
  Files files;
  files.installed = Folder(program ? fs::path(program.get()) : fs::current_path(), Folder::Access::READ_ONLY);
#if defined(__linux__) && !defined(__ANDROID__)
  const fs::path data = userFolder("XDG_DATA_HOME", ".local/share");
  files.documents = Folder(data);
  files.storage = Folder(data / name / "storage");
  // By what lies here servers know the player, so nobody else may look in.
  std::error_code error;
  fs::create_directories(data / name, error);
  fs::permissions(data / name, fs::perms::owner_all, error);
  files.cache = Folder(userFolder("XDG_CACHE_HOME", ".cache") / name);
#else
  const std::unique_ptr<char, Free> own(SDL_GetPrefPath("", name.c_str()));
  const fs::path data = own ? fs::path(own.get()) : fs::temp_directory_path() / name;
  files.documents = Folder(data / "documents");
  files.storage = Folder(data / "storage");
  files.cache = Folder(data / "cache");
#endif
  return files;
}

Files Files::below(const fs::path& folder) {
  return {Folder(folder / "app", Folder::Access::READ_ONLY), Folder(folder / "storage"),
          Folder(folder / "documents"), Folder(folder / "cache")};
}

std::optional<std::string_view> Files::installedName(std::string_view address) {
  constexpr std::string_view SCHEME = "app:/";
  if (!address.starts_with(SCHEME)) return std::nullopt;
  address.remove_prefix(SCHEME.size());
  return address.substr(0, address.find('?'));
}

std::optional<std::string> Files::load(std::string_view address) const {
  const auto name = installedName(address);
  return name ? installed.read(*name) : std::nullopt;
}

}  // namespace ravelo
