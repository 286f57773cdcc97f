#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace ravelo {

// A connection to the players' file. What a transaction has committed is on the disk, whatever happens to the
// server next. Whatever goes wrong here is thrown as std::runtime_error.
//
//   auto rows = database.select("SELECT score FROM results WHERE player = ?", id);
//   while (rows.next()) best = std::max(best, rows.integer(0));
class Database {
 public:
  class Rows;
  class Transaction;
  struct CannotWrite : std::runtime_error {
    using std::runtime_error::runtime_error;
  };
  struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  // A new one if there is none. Without a name it stands in memory, and ends with the server.
  explicit Database(const std::string& file = ":memory:");
  bool isForgetful() const;

  // Each "?" takes one argument. Values from outside go there and nowhere else.
  template <class... Arguments>
  Rows select(std::string_view sql, const Arguments&... arguments);
  // The number of rows that were written.
  template <class... Arguments>
  int change(std::string_view sql, const Arguments&... arguments);
  int change(std::string_view sql, const Rows& row);  // its columns are the arguments
  void execute(const std::string& script);

  std::size_t userVersion();  // a number that users of the file give it
  sqlite3* connection() const { return _connection.get(); }

 private:
  friend class Rows;
  static void bind(sqlite3_stmt* statement, int place, std::int64_t number);
  static void bind(sqlite3_stmt* statement, int place, double number);
  static void bind(sqlite3_stmt* statement, int place, std::string_view text);
  template <std::integral Integer>
  static void bind(sqlite3_stmt* statement, int place, Integer number) {
    bind(statement, place, static_cast<std::int64_t>(number));
  }

  int changed() const;

  struct Close {
    void operator()(sqlite3* connection) const;
  };
  std::unique_ptr<sqlite3, Close> _connection;
};

class Database::Rows {
 public:
  bool next();  // false behind the last row
  std::int64_t integer(int column) const;
  double real(int column) const;
  std::string text(int column) const;

 private:
  friend class Database;
  Rows(Database& database, std::string_view sql);

  struct Finalize {
    void operator()(sqlite3_stmt* statement) const;
  };
  std::unique_ptr<sqlite3_stmt, Finalize> _statement;
};

// All or nothing: what was not committed when it ends has never happened.
class Database::Transaction {
 public:
  explicit Transaction(Database& database);
  ~Transaction();
  Transaction(const Transaction&) = delete;
  Transaction& operator=(const Transaction&) = delete;

  void commit();

 private:
  Database& _database;
  bool _open = true;
};

template <class... Arguments>
Database::Rows Database::select(std::string_view sql, const Arguments&... arguments) {
  Rows rows(*this, sql);
  int place = 0;
  (bind(rows._statement.get(), ++place, arguments), ...);
  return rows;
}

template <class... Arguments>
int Database::change(std::string_view sql, const Arguments&... arguments) {
  Rows rows = select(sql, arguments...);
  while (rows.next()) {
  }
  return changed();
}

}  // namespace ravelo
