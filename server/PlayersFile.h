#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <stdexcept>

#include "server/Database.h"

namespace ravelo::PlayersFile {

// The file is as good as ever, but an older server can't read it.
struct WrittenByNewerServer : std::runtime_error {
  WrittenByNewerServer() : std::runtime_error("players' file: written by a newer server") {}
};

// With the tables of this server. A damaged file is repaired first (Salvage). Where nothing can be written,
// the game goes on from what the file holds, and what follows is forgotten.
Database open(const std::filesystem::path& file);

// The version whose tables a file has: 0 if it is new, nothing if they are no version's.
std::optional<std::size_t> version(Database& database);
void upgrade(Database& database, std::optional<std::size_t> target = {});  // to the latest one

}  // namespace ravelo::PlayersFile
