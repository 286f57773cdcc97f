#include "server/Salvage.h"

#include <sqlite3.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iostream>
#include <iterator>
#include <memory>
#include <new>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "base/Text.h"
#include "server/PlayersFile.h"

namespace ravelo::Salvage {
namespace {

constexpr const char* EVERYTHING = "*";

// What the player misses when a table lacks rows. All others only help the server.
constexpr std::pair<std::string_view, std::string_view> MISSED[] = {{EVERYTHING, "PROGRESS_IS_DAMAGED"},
                                                                    {"players", "PROGRESS_LACKS_COINS"},
                                                                    {"items", "PROGRESS_LACKS_BOOSTERS"},
                                                                    {"results", "PROGRESS_LACKS_STARS"},
                                                                    {"mail", "PROGRESS_LACKS_MAIL"}};

// All pages of a file but the first, which is that of an empty database.
Database withEmptyFirstPage(const std::filesystem::path& file) {
  Database database;
  database.execute("PRAGMA user_version = 1");  // else there is no page yet
  sqlite3_int64 pageSize = 0;
  const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> first(
      sqlite3_serialize(database.connection(), "main", &pageSize, 0), sqlite3_free);
  std::fill_n(first.get() + 28, 4, '\0');  // the number of pages: as many as there are

  std::ifstream stream(file, std::ios::binary);
  std::string pages(std::istreambuf_iterator<char>(stream), {});
  pages.resize(std::max<std::size_t>(1, pages.size() / pageSize) * pageSize);
  std::copy_n(first.get(), pageSize, pages.begin());

  auto* bytes = static_cast<unsigned char*>(sqlite3_malloc64(pages.size()));
  if (!bytes) throw std::bad_alloc();
  std::ranges::copy(pages, bytes);
  const auto size = static_cast<sqlite3_int64>(pages.size());
  sqlite3_deserialize(database.connection(), "main", bytes, size, size,
                      SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
  return database;
}

// Where a file has lost its first page, and with it what its tables are. Those of the first version begin at
// the same pages in every file.
Database describedAnew(const std::filesystem::path& file) {
  Database first, latest, database = withEmptyFirstPage(file);
  PlayersFile::upgrade(first, 1);
  PlayersFile::upgrade(latest);
  auto lastPage = first.select("SELECT max(rootpage) FROM sqlite_schema");
  lastPage.next();
  auto tables = latest.select("SELECT * FROM sqlite_schema WHERE rootpage <= ?", lastPage.integer(0));
  database.execute("PRAGMA writable_schema = ON");
  while (tables.next())
    database.change("INSERT INTO sqlite_schema VALUES (?, ?, ?, ?, ?)", tables);
  database.execute("PRAGMA user_version = " + std::to_string(latest.userVersion()));
  database.execute("PRAGMA writable_schema = RESET; PRAGMA writable_schema = ON");
  return database;
}

// None if there is nothing to read.
std::optional<Database> openToRead(const std::filesystem::path& file) {
  // The second way needs no room for a journal, and overlooks what stands in one.
  for (const char* way : {"?mode=ro", "?immutable=1"}) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return {};
    try {
      Database source("file:" + Text::percentEncode(file.string()) + way);
      // Also reads a file that is too short, or lacks some tables.
      source.execute("PRAGMA writable_schema = ON");
      if (!source.select("SELECT 1 FROM sqlite_schema").next()) return {};
      source.select("SELECT device FROM players");
      if (PlayersFile::version(source).value_or(source.userVersion()) > 0) return source;
    } catch (const Database::CannotWrite&) {
      continue;
    } catch (const PlayersFile::WrittenByNewerServer&) {
      throw;
    } catch (const std::runtime_error&) {
    }
    return describedAnew(file);
  }
  return {};
}

// From its first row up to the damage, and from its last one back to it. False if something lay between.
template <class OnRow>
bool read(Database& from, const std::string& sql, OnRow onRow) {
  for (const char* isBackwards : {"OFF", "ON"}) {
    try {
      from.execute(std::string("PRAGMA reverse_unordered_selects = ") + isBackwards);
      auto rows = from.select(sql);
      while (rows.next())
        onRow(rows);
      return true;
    } catch (const std::runtime_error&) {
    }
  }
  return false;
}

// False for what contradicts the table's rules.
bool insert(Database& to, const std::string& sql, const Database::Rows& row) {
  try {
    return to.change(sql, row) > 0;
  } catch (const std::runtime_error&) {
    return false;
  }
}

// The tables that lack something.
std::set<std::string> copyTables(Database& from, Database& to) {
  std::set<std::string> lacking;
  auto tables = to.select(
      "SELECT tables.name, (SELECT group_concat('?') FROM pragma_table_info(tables.name))"
      " FROM sqlite_schema AS tables WHERE type = 'table'");
  while (tables.next()) {
    const std::string table = tables.text(0);
    const std::string into = "INSERT OR IGNORE INTO " + table + " VALUES (" + tables.text(1) + ")";
    const auto copy = [&](const Database::Rows& row) {
      if (!insert(to, into, row)) lacking.insert(table);
    };
    if (!read(from, "SELECT * FROM " + table + " NOT INDEXED", copy)) lacking.insert(table);
  }
  return lacking;
}

// The names of players stand in an index, too.
void restorePlayers(Database& from, Database& to) {
  read(from, "SELECT id, device FROM players INDEXED BY sqlite_autoindex_players_1",
       [&](const Database::Rows& row) {
         insert(to,
                "INSERT OR IGNORE INTO players (id, device, public_id, first_visit, coins, lives, life_time,"
                " sound_level, level) SELECT ?1, ?2, lower(hex(randomblob(8))), unixepoch(), 0, 0, 0, '',"
                " 1 + ifnull(max(level), 0) FROM results WHERE player = ?1 AND complete = 1",
                row);
       });
}

// With its journal, for whoever can read more of it. Named after its time: another try to repair it keeps the
// same.
void keepCopy(const std::filesystem::path& file) {
  std::error_code error;
  const auto written = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file, error));
  const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(written.time_since_epoch());
  const std::string name = file.string() + ".damaged-" + std::to_string(time.count());
  for (const char* part : {"", "-wal"}) {
    if (!std::filesystem::exists(file.string() + part, error)) continue;
    std::filesystem::copy_file(file.string() + part, name + part,
                               std::filesystem::copy_options::overwrite_existing, error);
    if (!error) continue;
    std::filesystem::remove(name + part, error);
    throw Database::CannotWrite("players' file: it is damaged, and there is no room to repair it");
  }
  std::cerr << "The players' file is damaged. It is kept as " << name << ".\n";
}

}  // namespace

Database readable(const std::filesystem::path& file) {
  Database saved;
  std::set<std::string> lacking;
  if (auto source = openToRead(file)) {
    PlayersFile::upgrade(saved, PlayersFile::version(*source).value_or(source->userVersion()));
    lacking = copyTables(*source, saved);
    if (lacking.contains("players")) restorePlayers(*source, saved);
  }
  PlayersFile::upgrade(saved);
  // A new file comes with a clock.
  saved.execute("DELETE FROM clock WHERE rowid < (SELECT max(rowid) FROM clock)");
  // Whatever belongs to a player who is gone for good goes with him.
  auto tables = saved.select(
      "SELECT tables.name FROM sqlite_schema AS tables JOIN pragma_table_info(tables.name) AS columns"
      " WHERE tables.type = 'table' AND columns.name = 'player'");
  while (tables.next())
    saved.execute("DELETE FROM " + tables.text(0) + " WHERE player NOT IN (SELECT id FROM players)");

  if (lacking.contains("players") && !saved.select("SELECT 1 FROM players").next()) lacking = {EVERYTHING};
  for (const auto& [table, text] : MISSED)
    if (lacking.contains(std::string(table))) saved.change("INSERT OR IGNORE INTO news VALUES (?)", text);
  return saved;
}

// As one transaction: whatever ends it, the file holds the one or the other.
void repair(const std::filesystem::path& file) {
  keepCopy(file);
  const Database saved = readable(file);
  // Where there is something of a journal, SQLite writes there first.
  if (!(std::ofstream(file.string() + "-wal", std::ios::app) << '\0' << std::flush))
    throw Database::CannotWrite("players' file: no room for its journal");
  const Database damaged(file);
  // Never mind what it holds.
  sqlite3_db_config(damaged.connection(), SQLITE_DBCONFIG_RESET_DATABASE, 1, nullptr);
  auto* writing = sqlite3_backup_init(damaged.connection(), "main", saved.connection(), "main");
  sqlite3_backup_step(writing, -1);
  if (sqlite3_backup_finish(writing) != SQLITE_OK)
    throw Database::CannotWrite("players' file: no room to repair it");
}

}  // namespace ravelo::Salvage
