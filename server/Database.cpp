#include "server/Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <fstream>
#include <iostream>
#include <stdexcept>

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
    R"(
ALTER TABLE players ADD COLUMN account INTEGER NOT NULL DEFAULT 0;
)",
    // That column led from an account to the copy of its game which its device's guest had got. Where he
    // hasn't played on in it, he opens the game itself again.
    R"(
CREATE TEMP TABLE copies AS
  SELECT max(copy.id) AS id, copy.device, copy.account FROM players AS copy
  JOIN players AS own ON own.id = copy.account AND own.device = own.public_id
  WHERE copy.played_until = 0 AND copy.coins = 0 GROUP BY copy.account;
UPDATE players SET device = public_id WHERE id IN (SELECT id FROM copies);
UPDATE players SET device = copies.device FROM copies WHERE players.id = copies.account;
UPDATE keys SET player = copies.account FROM copies WHERE player = copies.id;
DROP TABLE copies;
ALTER TABLE players DROP COLUMN account;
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

// Two games at once start two servers on one folder. One looks at the file after the other, so the second
// finds it repaired.
class Turn {
 public:
  explicit Turn(const std::filesystem::path& folder) : _folder(::open(folder.c_str(), O_RDONLY | O_CLOEXEC)) {
    flock(_folder, LOCK_EX);
  }
  ~Turn() { ::close(_folder); }
  Turn(const Turn&) = delete;
  Turn& operator=(const Turn&) = delete;

 private:
  const int _folder;
};

bool isDamaged(sqlite3* connection) {
  std::string report = "ok";
  const auto read = [](void* target, int, char** columns, char**) {
    *static_cast<std::string*>(target) = columns[0];
    return 0;
  };
  const int result = sqlite3_exec(connection, "PRAGMA quick_check(1)", read, &report, nullptr);
  return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || report != "ok";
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
    throw CannotWrite("players' file: it is damaged, and there is no room to repair it");
  }
  std::cerr << "The players' file is damaged. It is kept as " << name << ".\n";
}

// What the player misses when a table lacks rows. All others only help the server.
constexpr std::pair<std::string_view, std::string_view> MISSED[] = {{"players", "PROGRESS_LACKS_COINS"},
                                                                    {"items", "PROGRESS_LACKS_BOOSTERS"},
                                                                    {"results", "PROGRESS_LACKS_STARS"},
                                                                    {"mail", "PROGRESS_LACKS_MAIL"}};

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
  const Turn turn(file.parent_path());
  open(file);
  if (!isSound()) repair(file);
  execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;");
  upgrade(MIGRATIONS.size());
}

// What can be saved takes the place of everything in the file, as one transaction: whatever ends it, the file
// holds the one or the other.
void Database::repair(const std::filesystem::path& file) {
  _connection.reset();  // copying would end its locks
  keepCopy(file);
  // Where there is something of a journal, SQLite writes there and leaves the file to its readers.
  if (!(std::ofstream(file.string() + "-wal", std::ios::app) << '\0' << std::flush))
    throw CannotWrite("players' file: no room for its journal");
  open(file);
  sqlite3* connection = _connection.get();
  sqlite3_db_config(connection, SQLITE_DBCONFIG_RESET_DATABASE, 1, nullptr);  // never mind what it holds

  Database saved;
  saved.open(":memory:");
  saved.upgrade(0);
  const auto finish = [](sqlite3_backup* writing) { sqlite3_backup_finish(writing); };
  std::unique_ptr<sqlite3_backup, decltype(finish)> writing(
      sqlite3_backup_init(connection, "main", saved._connection.get(), "main"));
  if (sqlite3_backup_step(writing.get(), 0) == SQLITE_OK) {  // other servers wait from here on
    saved.restore(file);
    sqlite3_backup_step(writing.get(), -1);
  }
  if (sqlite3_backup_finish(writing.release()) != SQLITE_OK) fail(connection);
  sqlite3_db_config(connection, SQLITE_DBCONFIG_RESET_DATABASE, 0, nullptr);
}

void Database::openCopy(const std::filesystem::path& file) {
  open(":memory:");
  restore(file);
  execute("PRAGMA foreign_keys = ON;");
}

// Fills an empty database with what a file holds, or with what can still be read of it.
void Database::restore(const std::filesystem::path& file) {
  Database source;
  std::set<std::string> lacking;
  if (source.openToRead(file)) {
    if (source.readableVersion() == 0) source.describeAnew();
    upgrade(source.version());
    lacking = salvage(_connection.get(), source._connection.get());
  }
  upgrade(MIGRATIONS.size());
  if (lacking.contains("players") && !select("SELECT 1 FROM players").next()) {
    change("INSERT OR IGNORE INTO news VALUES ('PROGRESS_IS_DAMAGED')");
    return;
  }
  for (const auto& [table, text] : MISSED)
    if (lacking.contains(std::string(table))) change("INSERT OR IGNORE INTO news VALUES (?)", text);
}

// False if there is nothing to read.
bool Database::openToRead(const std::filesystem::path& file) {
  // The second way needs no room for a journal, and overlooks what stands in one.
  for (const char* way : {"?mode=ro", "?immutable=1"}) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return false;
    try {
      open("file:" + Text::percentEncode(file.string()) + way);
      execute("PRAGMA writable_schema = ON");  // also reads a file that is too short, or lacks some tables
      return select("SELECT 1 FROM sqlite_schema").next();
    } catch (const CannotWrite&) {
    } catch (const std::runtime_error&) {
      return true;
    }
  }
  return false;
}

// 0 if it doesn't tell what its tables are.
std::size_t Database::readableVersion() {
  std::size_t steps = 0;
  try {
    steps = version();
    if (!columns().contains("players.device")) return 0;
  } catch (const std::runtime_error&) {
    return 0;
  }
  if (steps > MIGRATIONS.size()) throw WrittenByNewerServer();
  return steps;
}

// Where a file has lost the description of its tables. Those of the first version begin at the same pages in
// every file. It goes on in memory, with as many of its pages as there are.
void Database::describeAnew() {
  sqlite3_file* file = nullptr;
  sqlite3_file_control(_connection.get(), "main", SQLITE_FCNTL_FILE_POINTER, &file);
  sqlite3_int64 size = 0;
  file->pMethods->xFileSize(file, &size);

  Database blank, first, latest;
  blank.open(":memory:");
  blank.execute("PRAGMA user_version = " + std::to_string(MIGRATIONS.size()));
  sqlite3_int64 page = 0;
  const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> beginning(
      sqlite3_serialize(blank._connection.get(), "main", &page, 0), sqlite3_free);
  size = std::max(page, size / page * page);
  auto* pages = static_cast<unsigned char*>(sqlite3_malloc64(static_cast<sqlite3_uint64>(size)));
  if (!pages) throw std::bad_alloc();
  std::fill_n(pages, size, '\0');
  file->pMethods->xRead(file, pages, static_cast<int>(size), 0);
  std::copy_n(beginning.get(), page, pages);
  std::fill_n(pages + 28, 4, '\0');  // the number of pages: as many as there are

  open(":memory:");
  sqlite3_deserialize(_connection.get(), "main", pages, size, size,
                      SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
  first.open(":memory:");
  first.upgrade(1);
  latest.open(":memory:");
  latest.upgrade(MIGRATIONS.size());
  auto places = first.select("SELECT max(rootpage) FROM sqlite_schema");
  places.next();
  auto tables = latest.select(
      "SELECT format('INSERT INTO sqlite_schema VALUES (%Q, %Q, %Q, %d, %Q)', type, name, tbl_name,"
      " rootpage, sql) FROM sqlite_schema WHERE rootpage <= ?",
      places.integer(0));
  execute("PRAGMA writable_schema = ON");
  while (tables.next())
    execute(tables.text(0));
  execute("PRAGMA writable_schema = RESET; PRAGMA writable_schema = ON");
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
