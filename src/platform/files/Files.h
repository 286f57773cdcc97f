#pragma once

#include <string_view>

#include "platform/files/Folder.h"

namespace ravelo {

// The folders that the device gives to the game.
class Files {
 public:
  Folder installed;  // what came with the game, read-only; addresses write it "app:/"
  Folder storage;    // the game's own; the player never sees it
  Folder documents;  // the player's data
  Folder cache;      // may be emptied by the system at any time

  // The folders of this device for a game of that name.
  static Files ofDevice(std::string_view gameName);
  // All four below one folder, for tests and benchmarks.
  static Files below(const std::filesystem::path& folder);

  // The content of an "app:/…" address; what follows a "?" does not count.
  std::optional<std::string> load(std::string_view address) const;
  // The name below `installed` that such an address means; none for any other address.
  static std::optional<std::string_view> installedName(std::string_view address);
};

}  // namespace ravelo
