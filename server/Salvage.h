#pragma once

#include <filesystem>

#include "server/Database.h"

namespace ravelo::Salvage {

// In memory, what can still be read of a players' file. Damage mostly hits a few pages: an index can do
// without them, a table loses their rows. Of a player whose row is gone, his name and his furthest level are
// found elsewhere; his coins are not. The table "news" tells the player what is missing.
Database readable(const std::filesystem::path& file);

// Puts that in the file's place, and keeps a copy of the damaged one under another name.
void repair(const std::filesystem::path& file);

}  // namespace ravelo::Salvage
