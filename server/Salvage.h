#pragma once

#include <set>
#include <string>

struct sqlite3;

namespace ravelo {

// Copies what can still be read of a damaged players' file into a new one, which has the same tables and
// nothing in them. Damage mostly hits a few pages: an index can do without them, a table loses their rows.
//
// Returns the tables that lack something. Of a player whose row is gone, his name and his furthest level are
// found elsewhere; his coins are not.
std::set<std::string> salvage(sqlite3* target, sqlite3* damaged);

}  // namespace ravelo
