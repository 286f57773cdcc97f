#include "server/Database.h"

#include <sqlite3.h>

#include <algorithm>
#include <array>
#include <iostream>
#include <stdexcept>

#include "base/Date.h"
#include "base/Text.h"
#include "server/Salvage.h"

namespace ravelo {
namespace {

// MIGRATIONS[n] takes a file from version n to version n + 1. Never change one that players have run.
constexpr std::array MIGRATIONS{
    R"(
CREATE TABLE players (
  id INTEGER PRIMARY KEY,
  device TEXT NOT NULL UNIQUE,     -- digest of the identity by which a device logs in
  public_id TEXT NOT NULL UNIQUE,  -- what other players see of this one
  first_visit INTEGER NOT NULL,
  last_visit INTEGER NOT NULL DEFAULT 0,
  level INTEGER NOT NULL DEFAULT 1,
  coins INTEGER NOT NULL,
  lives INTEGER NOT NULL,
  life_time INTEGER NOT NULL,      -- the next life counts from here
  playing INTEGER NOT NULL DEFAULT 0,
  stake INTEGER NOT NULL DEFAULT 0,
  total_moves INTEGER NOT NULL DEFAULT 0,
  next_free_spin INTEGER NOT NULL DEFAULT 0,
  last_share INTEGER NOT NULL DEFAULT 0,
  sound_level TEXT NOT NULL
) STRICT;

CREATE TABLE keys (
  id TEXT PRIMARY KEY,
  digest TEXT NOT NULL,
  player INTEGER NOT NULL REFERENCES players,
  issued INTEGER NOT NULL
) STRICT;
CREATE INDEX keys_by_player ON keys (player, issued);

CREATE TABLE results (
  player INTEGER NOT NULL REFERENCES players,
  level INTEGER NOT NULL,
  score INTEGER NOT NULL DEFAULT 0,
  stars INTEGER NOT NULL DEFAULT 0,
  starts INTEGER NOT NULL DEFAULT 0,
  tries INTEGER NOT NULL DEFAULT 0,  -- starts before the first win; so do the next three count
  so_close INTEGER NOT NULL DEFAULT 0,
  used_boosters INTEGER NOT NULL DEFAULT 0,
  bought_moves INTEGER NOT NULL DEFAULT 0,
  complete INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (player, level)
) STRICT, WITHOUT ROWID;
CREATE INDEX results_by_score ON results (level, score);

CREATE TABLE items (
  id INTEGER PRIMARY KEY,
  player INTEGER NOT NULL REFERENCES players,
  code TEXT NOT NULL,
  amount INTEGER NOT NULL DEFAULT 0,
  expires INTEGER NOT NULL DEFAULT 0,
  UNIQUE (player, code)
) STRICT;

CREATE TABLE mail (
  id INTEGER PRIMARY KEY,
  player INTEGER NOT NULL REFERENCES players,
  sender INTEGER REFERENCES players,  -- none: the game itself
  type TEXT NOT NULL,
  currency TEXT NOT NULL,
  amount INTEGER NOT NULL,
  sent INTEGER NOT NULL,
  read INTEGER NOT NULL DEFAULT 0,
  handled INTEGER NOT NULL DEFAULT 0
) STRICT;
CREATE INDEX mail_by_player ON mail (player, handled);
CREATE INDEX mail_by_sender ON mail (sender, player);

CREATE TABLE promotions (
  player INTEGER NOT NULL REFERENCES players,
  code TEXT NOT NULL,
  shown INTEGER NOT NULL DEFAULT 0,
  completed INTEGER NOT NULL DEFAULT 0,
  times_completed INTEGER NOT NULL DEFAULT 0,
  never_again INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (player, code)
) STRICT, WITHOUT ROWID;

CREATE TABLE payments (
  id INTEGER PRIMARY KEY,
  player INTEGER NOT NULL REFERENCES players,
  product INTEGER NOT NULL,
  dollars REAL NOT NULL,
  paid INTEGER NOT NULL
) STRICT;
CREATE INDEX payments_by_player ON payments (player, paid);

CREATE TABLE answers (
  player INTEGER NOT NULL REFERENCES players,
  request TEXT NOT NULL,
  answer BLOB NOT NULL,
  given INTEGER NOT NULL,
  PRIMARY KEY (player, request)
) STRICT, WITHOUT ROWID;
CREATE INDEX answers_by_time ON answers (given);

CREATE TABLE reports (
  id INTEGER PRIMARY KEY,
  received INTEGER NOT NULL,
  kind TEXT NOT NULL,
  title TEXT NOT NULL,
  content TEXT NOT NULL
) STRICT;
)",
    R"(
CREATE TABLE clock (
  now INTEGER NOT NULL,            -- by which everything above counts
  machine INTEGER NOT NULL,        -- what the machine's clock said then
  latest_machine INTEGER NOT NULL  -- the latest that it ever said
) STRICT;
INSERT INTO clock
  SELECT max(unixepoch(), ifnull(max(last_visit), 0)), unixepoch(), unixepoch() FROM players;
)",
    R"(
DROP INDEX answers_by_time;
CREATE INDEX answers_by_player ON answers (player, given);
)",
    R"(
ALTER TABLE players ADD COLUMN played_until INTEGER NOT NULL DEFAULT 0;
UPDATE players SET played_until = last_visit;
)",
    R"(
ALTER TABLE clock ADD COLUMN uptime INTEGER NOT NULL DEFAULT 0;  -- of the machine then, in seconds
)",
    R"(
CREATE TABLE networks (
  name TEXT PRIMARY KEY,           -- by which a social network knows the player: "7|fb"
  player INTEGER NOT NULL REFERENCES players
) STRICT, WITHOUT ROWID;
CREATE INDEX networks_by_player ON networks (player);

CREATE TABLE logins (
  device TEXT PRIMARY KEY,         -- as in players
  name TEXT NOT NULL REFERENCES networks,
  settled INTEGER NOT NULL         -- 0 while the player is asked which of two games to keep
) STRICT, WITHOUT ROWID;
)",
    R"(
CREATE TABLE invitations (
  id INTEGER PRIMARY KEY,
  player INTEGER NOT NULL REFERENCES players,
  name TEXT NOT NULL,              -- of the friend, as in networks
  coins INTEGER NOT NULL DEFAULT 0,  -- that his coming has brought; 0 before
  told INTEGER NOT NULL DEFAULT 0,
  UNIQUE (player, name)
) STRICT;
CREATE INDEX invitations_by_name ON invitations (name);
)",
    R"(
CREATE TABLE news (
  text TEXT PRIMARY KEY            -- the name of what the player is told at the start, until he plays on
) STRICT, WITHOUT ROWID;
)",
    // Guests' logins stood in them.
    R"(
PRAGMA secure_delete = ON;
DELETE FROM reports WHERE kind <> 'letter';
)",
    R"(
ALTER TABLE results ADD COLUMN begun INTEGER NOT NULL DEFAULT 0;  -- until the level's end is reported
UPDATE results SET begun = 1 WHERE level = (SELECT playing FROM players WHERE id = player);
)",
};

using CannotWrite = Database::CannotWrite;

[[noreturn]] void fail(sqlite3* connection) {
  const std::string problem = std::string("players' file: ") + sqlite3_errmsg(connection);
  switch (sqlite3_errcode(connection)) {
    case SQLITE_CANTOPEN:
    case SQLITE_FULL:
    case SQLITE_IOERR:
    case SQLITE_PERM:
    case SQLITE_READONLY:
      throw CannotWrite(problem);
    default:
      throw std::runtime_error(problem);
  }
}

bool isDamaged(sqlite3* connection) {
  std::string report = "ok";
  const auto read = [](void* target, int, char** columns, char**) {
    *static_cast<std::string*>(target) = columns[0];
    return 0;
  };
  const int result = sqlite3_exec(connection, "PRAGMA quick_check(1)", read, &report, nullptr);
  return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || report != "ok";
}

// With the journal, which belongs to it alone. Returns its new name.
std::string putAside(const std::filesystem::path& file) {
  const std::string name = file.string() + ".damaged-" + Text::fromNumber(Date::now());
  for (const char* part : {"", "-wal", "-shm"}) {
    std::error_code error;
    if (std::filesystem::exists(file.string() + part, error))
      std::filesystem::rename(file.string() + part, name + part, error);
    if (error) throw CannotWrite("players' file: it is damaged and can't be renamed");
  }
  std::cerr << "The players' file is damaged. It is kept as " << name << ".\n";
  return name;
}

// What the player misses when a table lacks rows. All others only help the server.
constexpr std::pair<std::string_view, std::string_view> MISSED[] = {{"players", "PROGRESS_LACKS_COINS"},
                                                                    {"items", "PROGRESS_LACKS_BOOSTERS"},
                                                                    {"results", "PROGRESS_LACKS_STARS"},
                                                                    {"mail", "PROGRESS_LACKS_MAIL"}};

bool copy(sqlite3* from, sqlite3* to) {
  sqlite3_backup* copying = sqlite3_backup_init(to, "main", from, "main");
  if (!copying) return false;
  sqlite3_backup_step(copying, -1);
  return sqlite3_backup_finish(copying) == SQLITE_OK;
}

}  // namespace

Database::Database(const std::filesystem::path& file) {
  try {
    openFile(file);
  } catch (const CannotWrite& problem) {
    std::cerr << problem.what() << ". The game goes on, but nothing can be saved in " << file.string()
              << ".\n";
    _isForgetful = true;
    openCopy(file);
  }
}

void Database::openFile(const std::filesystem::path& file) {
  open(file);
  const bool isWhole = isSound();
  const std::size_t old = isWhole ? 0 : readableVersion();
  std::string damaged;
  if (!isWhole) {
    _connection.reset();
    damaged = putAside(file);
    open(file);
  }
  execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;");
  if (!isWhole) restore(damaged, old);
  upgrade(MIGRATIONS.size());
}

// 0 for a damaged file of which nothing can be read, or which somebody else has written.
std::size_t Database::readableVersion() {
  try {
    const std::size_t steps = version();
    return steps <= MIGRATIONS.size() && columns().contains("players.device") ? steps : 0;
  } catch (const std::runtime_error&) {
    return 0;
  }
}

void Database::restore(const std::string& damaged, std::size_t old) {
  upgrade(old);
  const auto lacking = old > 0 ? salvage(_connection.get(), damaged) : std::set<std::string>();
  upgrade(MIGRATIONS.size());
  auto players = select("SELECT 1 FROM players");
  if (!players.next()) {
    change("INSERT INTO news VALUES ('PROGRESS_IS_DAMAGED')");
    return;
  }
  for (const auto& [table, text] : MISSED)
    if (lacking.contains(std::string(table))) change("INSERT OR IGNORE INTO news VALUES (?)", text);
}

void Database::openCopy(const std::filesystem::path& file) {
  open(":memory:");
  // The second way needs no room for a journal, and overlooks what stands in one.
  for (const char* way : {"?mode=ro", "?immutable=1"}) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) break;
    Database source;
    try {
      source.open("file:" + Text::percentEncode(file.string()) + way);
    } catch (const CannotWrite&) {
      continue;
    }
    if (copy(source._connection.get(), _connection.get()) && isSound()) break;
    open(":memory:");
  }
  execute("PRAGMA foreign_keys = ON;");
  upgrade(MIGRATIONS.size());
}

void Database::open(const std::string& file) {
  sqlite3* connection = nullptr;
  const int result = sqlite3_open_v2(file.c_str(), &connection,
                                     SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_URI, nullptr);
  _connection.reset(connection);
  if (result != SQLITE_OK) fail(connection);
  sqlite3_busy_timeout(connection, 10000);  // two games at once start two servers on one folder
}

std::size_t Database::version() {
  auto rows = select("PRAGMA user_version");
  rows.next();
  return static_cast<std::size_t>(rows.integer(0));
}

std::set<std::string> Database::columns() {
  std::set<std::string> names;
  auto rows = select(
      "SELECT tables.name || '.' || columns.name FROM sqlite_schema AS tables"
      " JOIN pragma_table_info(tables.name) AS columns WHERE tables.type = 'table'");
  while (rows.next())
    names.insert(rows.text(0));
  return names;
}

// Whether it is empty, or has at least what a file of its version has.
bool Database::isOwn() {
  const Transaction transaction(*this);  // a second server may be making the tables
  const std::size_t steps = version();
  if (steps == 0) return columns().empty();
  if (steps > MIGRATIONS.size()) throw WrittenByNewerServer();
  Database model;
  model.open(":memory:");
  model.upgrade(steps);
  return std::ranges::includes(columns(), model.columns());
}

bool Database::isSound() {
  return !isDamaged(_connection.get()) && isOwn();
}

void Database::upgrade(std::size_t target) {
  Transaction transaction(*this);
  for (std::size_t step = version(); step < target; ++step)
    execute(MIGRATIONS[step]);
  execute("PRAGMA user_version = " + std::to_string(target));
  transaction.commit();
}

void Database::execute(const std::string& script) {
  if (sqlite3_exec(_connection.get(), script.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) {
    fail(_connection.get());
  }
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
  sqlite3* connection = database._connection.get();
  if (sqlite3_prepare_v2(connection, sql.data(), static_cast<int>(sql.size()), &statement, nullptr) !=
      SQLITE_OK) {
    fail(connection);
  }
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
  if (_open) sqlite3_exec(_database._connection.get(), "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::commit() {
  _database.execute("COMMIT");
  _open = false;
}

}  // namespace ravelo
