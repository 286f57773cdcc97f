#include "server/PlayersFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <array>
#include <iostream>
#include <set>
#include <string>
#include <vector>

#include "server/Salvage.h"

namespace ravelo::PlayersFile {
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
    R"(
CREATE TABLE server (
  name TEXT PRIMARY KEY            -- by which the game knows it, wherever this file has moved
) STRICT, WITHOUT ROWID;
)",
    R"(
ALTER TABLE players DROP COLUMN playing;
)",
};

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

// Its tables with their columns, and its indexes.
std::set<std::string> describe(Database& database) {
  std::set<std::string> names;
  auto rows = database.select(
      "SELECT things.name, columns.name FROM sqlite_schema AS things"
      " LEFT JOIN pragma_table_info(things.name) AS columns WHERE things.name NOT LIKE 'sqlite_%'");
  while (rows.next())
    names.insert(rows.text(0) + '.' + rows.text(1));
  return names;
}

// Those of every version, from the first on.
const std::vector<std::set<std::string>>& descriptions() {
  static const auto ALL = [] {
    Database model;
    std::vector<std::set<std::string>> all;
    for (const char* migration : MIGRATIONS) {
      model.execute(migration);
      all.push_back(describe(model));
    }
    return all;
  }();
  return ALL;
}

bool isSound(const std::filesystem::path& file) {
  Database database(file);
  try {
    auto report = database.select("PRAGMA quick_check(1)");
    return report.next() && report.text(0) == "ok" && version(database);
  } catch (const Database::Damaged&) {
    return false;
  }
}

}  // namespace

Database open(const std::filesystem::path& file) {
  try {
    const Turn turn(file.parent_path());
    if (!isSound(file)) Salvage::repair(file);
    Database database(file);
    database.execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;");
    upgrade(database);
    return database;
  } catch (const Database::CannotWrite& problem) {
    std::cerr << problem.what() << ". The game goes on, but nothing can be saved in " << file.string()
              << ".\n";
    Database copy = Salvage::readable(file);
    copy.execute("PRAGMA foreign_keys = ON;");
    return copy;
  }
}

// The number that stands there may be damaged, but the tables tell, too. It decides between versions with the
// same ones.
std::optional<std::size_t> version(Database& database) {
  const auto tables = describe(database);
  if (tables.empty()) return 0;
  const std::size_t number = database.userVersion();
  std::optional<std::size_t> known;
  for (std::size_t version = 1; version <= MIGRATIONS.size(); ++version)
    if (descriptions()[version - 1] == tables && (!known || version <= number)) known = version;
  if (!known && number > MIGRATIONS.size()) throw WrittenByNewerServer();
  return known;
}

void upgrade(Database& database, std::optional<std::size_t> target) {
  const std::size_t end = target.value_or(MIGRATIONS.size());
  Database::Transaction transaction(database);
  for (std::size_t step = version(database).value(); step < end; ++step)
    database.execute(MIGRATIONS[step]);
  database.execute("PRAGMA user_version = " + std::to_string(end));
  transaction.commit();
}

}  // namespace ravelo::PlayersFile
