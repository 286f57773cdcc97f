#include "server/Salvage.h"

#include <sqlite3.h>

#include <memory>
#include <vector>

namespace ravelo {
namespace {

struct Finalize {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finalize>;

Statement prepare(sqlite3* connection, const std::string& sql) {
  sqlite3_stmt* statement = nullptr;
  sqlite3_prepare_v2(connection, sql.c_str(), -1, &statement, nullptr);
  return Statement(statement);
}

// The rows of a question, as far as they can be read. False if they end in damage.
template <class OnRow>
bool read(sqlite3* connection, const std::string& sql, OnRow onRow) {
  const Statement rows = prepare(connection, sql);
  if (!rows) return false;
  int result = SQLITE_ROW;
  while ((result = sqlite3_step(rows.get())) == SQLITE_ROW)
    onRow(rows.get());
  return result == SQLITE_DONE;
}

std::string textOf(sqlite3_stmt* row, int column) {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(row, column));
  return text ? text : "";
}

struct Table {
  std::string name;
  int columns = 0;
  std::vector<std::string> key;  // in the order in which its rows stand in the file
};

std::vector<Table> tablesOf(sqlite3* connection) {
  std::vector<Table> tables;
  read(connection, "SELECT name, sql LIKE '%WITHOUT ROWID%' FROM sqlite_schema WHERE type = 'table'",
       [&](sqlite3_stmt* row) {
         tables.push_back({.name = textOf(row, 0), .key = {}});
         if (sqlite3_column_int(row, 1) == 0) tables.back().key = {"rowid"};
       });
  for (Table& table : tables) {
    const bool hasRowid = !table.key.empty();
    read(connection, "SELECT name, pk FROM pragma_table_info('" + table.name + "') ORDER BY pk",
         [&](sqlite3_stmt* row) {
           ++table.columns;
           if (!hasRowid && sqlite3_column_int(row, 1) > 0) table.key.push_back(textOf(row, 0));
         });
  }
  return tables;
}

// From its first row up to the damage, and from its last one back to it. True if nothing lay between.
bool copyTable(sqlite3* from, sqlite3* to, const Table& table) {
  std::string places = "?";
  for (int column = 1; column < table.columns; ++column)
    places += ", ?";
  const Statement insert = prepare(to, "INSERT OR IGNORE INTO " + table.name + " VALUES (" + places + ")");
  bool isWhole = true;
  const auto copy = [&](sqlite3_stmt* row) {
    for (int column = 0; column < table.columns; ++column)
      sqlite3_bind_value(insert.get(), column + 1, sqlite3_column_value(row, column));
    sqlite3_step(insert.get());  // what contradicts the table's rules stays away
    isWhole &= sqlite3_changes(to) > 0;
    sqlite3_reset(insert.get());
  };
  for (const char* way : {"", " DESC"}) {
    std::string order;
    for (const auto& part : table.key)
      order += (order.empty() ? "" : ", ") + part + way;
    if (read(from, "SELECT * FROM " + table.name + " NOT INDEXED ORDER BY " + order, copy)) return isWhole;
  }
  return false;
}

// The names of players stand in indexes, too.
void restorePlayers(sqlite3* from, sqlite3* to) {
  const Statement insert = prepare(
      to,
      "INSERT OR IGNORE INTO players (id, device, public_id, first_visit, coins, lives, life_time, "
      "sound_level,"
      " level) SELECT ?1, ?2, lower(hex(randomblob(8))), unixepoch(), 0, 0, 0, '', 1 + ifnull(max(level), 0)"
      " FROM results WHERE player = ?1 AND complete = 1");
  for (const char* way : {"", " DESC"}) {
    const std::string names =
        "SELECT id, device FROM players INDEXED BY sqlite_autoindex_players_1 ORDER BY device";
    const bool isWhole = read(from, names + way, [&](sqlite3_stmt* row) {
      for (const int column : {0, 1})
        sqlite3_bind_value(insert.get(), column + 1, sqlite3_column_value(row, column));
      sqlite3_step(insert.get());
      sqlite3_reset(insert.get());
    });
    if (isWhole) return;
  }
}

}  // namespace

std::set<std::string> salvage(sqlite3* target, sqlite3* damaged) {
  std::set<std::string> lacking;
  sqlite3_exec(target, "PRAGMA foreign_keys = OFF; BEGIN", nullptr, nullptr, nullptr);
  for (const Table& table : tablesOf(target))
    if (!copyTable(damaged, target, table)) lacking.insert(table.name);
  // A new file comes with a clock.
  sqlite3_exec(target, "DELETE FROM clock WHERE rowid < (SELECT max(rowid) FROM clock)", nullptr, nullptr,
               nullptr);
  if (lacking.contains("players")) restorePlayers(damaged, target);
  // Whatever belongs to a player who is gone for good goes with him.
  for (const Table& table : tablesOf(target))
    sqlite3_exec(target,
                 ("DELETE FROM " + table.name + " WHERE player NOT IN (SELECT id FROM players)").c_str(),
                 nullptr, nullptr, nullptr);  // fails where there is no player
  sqlite3_exec(target, "COMMIT; PRAGMA foreign_keys = ON", nullptr, nullptr, nullptr);
  return lacking;
}

}  // namespace ravelo
