#include "server/Database.h"

#include <sqlite3.h>

namespace ravelo {
namespace {

[[noreturn]] void fail(sqlite3* connection) {
  const std::string problem = std::string("players' file: ") + sqlite3_errmsg(connection);
  switch (sqlite3_errcode(connection)) {
    case SQLITE_CANTOPEN:
    case SQLITE_FULL:
    case SQLITE_IOERR:
    case SQLITE_PERM:
    case SQLITE_READONLY:
      throw Database::CannotWrite(problem);
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
      throw Database::Damaged(problem);
    default:
      throw std::runtime_error(problem);
  }
}

}  // namespace

Database::Database(const std::string& file) {
  sqlite3* connection = nullptr;
  const int result = sqlite3_open_v2(file.c_str(), &connection,
                                     SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_URI, nullptr);
  _connection.reset(connection);
  if (result != SQLITE_OK) fail(connection);
  sqlite3_busy_timeout(connection, 10000);  // two games at once start two servers on one folder
}

bool Database::isForgetful() const {
  const char* file = sqlite3_db_filename(connection(), "main");
  return !file || !*file;
}

std::size_t Database::userVersion() {
  auto rows = select("PRAGMA user_version");
  rows.next();
  return static_cast<std::size_t>(rows.integer(0));
}

void Database::execute(const std::string& script) {
  if (sqlite3_exec(connection(), script.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) fail(connection());
}

int Database::change(std::string_view sql, const Rows& row) {
  Rows rows(*this, sql);
  for (int column = 0; column < sqlite3_column_count(row._statement.get()); ++column)
    sqlite3_bind_value(rows._statement.get(), column + 1, sqlite3_column_value(row._statement.get(), column));
  while (rows.next()) {
  }
  return changed();
}

int Database::changed() const {
  return sqlite3_changes(_connection.get());
}

void Database::bind(sqlite3_stmt* statement, int place, std::int64_t number) {
  sqlite3_bind_int64(statement, place, number);
}

void Database::bind(sqlite3_stmt* statement, int place, double number) {
  sqlite3_bind_double(statement, place, number);
}

void Database::bind(sqlite3_stmt* statement, int place, std::string_view text) {
  sqlite3_bind_text(statement, place, text.data() ? text.data() : "", static_cast<int>(text.size()),
                    SQLITE_TRANSIENT);
}

void Database::Close::operator()(sqlite3* connection) const {
  sqlite3_close(connection);
}

Database::Rows::Rows(Database& database, std::string_view sql) {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database.connection(), sql.data(), static_cast<int>(sql.size()), &statement,
                         nullptr) != SQLITE_OK)
    fail(database.connection());
  _statement.reset(statement);
}

bool Database::Rows::next() {
  const int result = sqlite3_step(_statement.get());
  if (result != SQLITE_ROW && result != SQLITE_DONE) fail(sqlite3_db_handle(_statement.get()));
  return result == SQLITE_ROW;
}

std::int64_t Database::Rows::integer(int column) const {
  return sqlite3_column_int64(_statement.get(), column);
}

double Database::Rows::real(int column) const {
  return sqlite3_column_double(_statement.get(), column);
}

std::string Database::Rows::text(int column) const {
  const void* bytes = sqlite3_column_blob(_statement.get(), column);
  if (!bytes) return {};
  return {static_cast<const char*>(bytes),
          static_cast<std::size_t>(sqlite3_column_bytes(_statement.get(), column))};
}

void Database::Rows::Finalize::operator()(sqlite3_stmt* statement) const {
  sqlite3_finalize(statement);
}

Database::Transaction::Transaction(Database& database) : _database(database) {
  _database.execute("BEGIN IMMEDIATE");
}

Database::Transaction::~Transaction() {
  if (_open) sqlite3_exec(_database.connection(), "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::commit() {
  _database.execute("COMMIT");
  _open = false;
}

}  // namespace ravelo
