#include "server/Levels.h"

#include <algorithm>
#include <string>

#include "server/Accounts.h"
#include "server/Call.h"
#include "server/Database.h"
#include "server/Inventory.h"
#include "server/Mail.h"
#include "server/Tables.h"

namespace ravelo::Levels {
namespace {

constexpr int HIGHEST_SCORE = 1'000'000'000;
constexpr int MOST_MOVES = 10'000;
// The game counts its lives by its own clock, which may run a little ahead of ours.
constexpr std::int64_t CLOCK_DIFFERENCE = 10;
constexpr std::int64_t QUICKEST_WIN = 15;  // seconds

bool isOpen(const Call& call, int level) {
  if (level < 1 || level > call.tables.lastPlayableLevel()) return false;
  return level <= call.player.level || call.tables.gameConfig["ADMIN"].toFlag();
}

// False if there is none left.
bool payWithLife(Call& call) {
  Player& player = call.player;
  if (player.stake > 0) return true;  // for a level that was begun and never ended
  player.stake = 0;
  if (Inventory::hasUnlimitedLives(call)) return true;
  const int maximum = call.tables.maxLives();
  if (player.lives == 0)
    player.regainLives(maximum, call.tables.secondsPerLife(), call.now + CLOCK_DIFFERENCE);
  if (player.lives == 0) return false;
  player.takeLife(maximum, call.now);
  player.stake = 1;
  return true;
}

// False if there is none. In other windows he may have begun another level since, or the same.
bool takeBeginning(Call& call, int level) {
  return call.database.change(
             "UPDATE results SET begun = begun - 1 WHERE player = ? AND level = ? AND begun > 0",
             call.player.id, level) > 0;
}

void openNext(Call& call, int level) {
  if (level < call.player.level || level >= call.tables.lastPlayableLevel()) return;
  call.player.level = level + 1;
  Inventory::unlock(call, level + 1);
}

// "" if nothing speaks against it.
std::string_view begin(Call& call, int level) {
  // What has waited is played already, with lives that the device has counted by its own clock. The news of
  // an earlier win may be lost.
  const bool isPlayed = call.form.has("queued");
  if (isPlayed) catchUp(call, level);
  if (!isOpen(call, level)) return "level is closed";
  if (!payWithLife(call) && !isPlayed) return "no lives";
  call.player.playedUntil = call.now;
  call.database.change("DELETE FROM news");  // whoever plays on has read it
  call.database.change(
      "INSERT INTO results (player, level, starts, tries, begun) VALUES (?, ?, 1, 1, 1)"
      " ON CONFLICT DO UPDATE SET starts = starts + 1, tries = tries + (complete = 0), begun = begun + 1",
      call.player.id, level);
  return {};
}

}  // namespace

Value start(Call& call) {
  const auto obstacle = begin(call, call.form.number("level"));
  return obstacle.empty() ? Accounts::answer(call) : Accounts::refuse(call, obstacle);
}

Value end(Call& call) {
  Player& player = call.player;
  const Form& form = call.form;
  const int level = form.number("level");
  const bool won = form.number("success") != 0;
  bool wasBegun = takeBeginning(call, level);
  // A power cut may take the news of the beginning from a device, and leave that of the win.
  if (!wasBegun && won && form.has("queued") && begin(call, level).empty())
    wasBegun = takeBeginning(call, level);
  if (!wasBegun) return Accounts::refuse(call, "level was not begun");

  player.playedUntil = call.now;
  player.totalMoves += std::clamp(form.number("used_moves"), 0, MOST_MOVES);
  call.database.change(
      "UPDATE results SET so_close = so_close + ?3, used_boosters = used_boosters + ?4,"
      " bought_moves = bought_moves + ?5 WHERE player = ?1 AND level = ?2 AND complete = 0",
      player.id, level, form.number("so_close") != 0, std::clamp(form.number("used_boosters"), 0, MOST_MOVES),
      std::clamp(form.number("buyed_moves"), 0, MOST_MOVES));
  if (won) {
    call.database.change(
        "UPDATE results SET complete = 1, score = max(score, ?3), stars = max(stars, ?4)"
        " WHERE player = ?1 AND level = ?2",
        player.id, level, std::clamp(form.number("score"), 0, HIGHEST_SCORE),
        std::clamp(form.number("star"), 1, 3));
    player.gainLives(player.stake, call.tables.maxLives());
    openNext(call, level);
  } else if (player.stake < 0 && player.lives > 0) {
    player.takeLife(call.tables.maxLives(), call.now);  // the news of a lost level came after a new start
  }
  player.stake = 0;
  if (player.lives < call.tables.maxLives()) Mail::welcome(call);
  return Accounts::answer(call);
}

void catchUp(Call& call, int level) {
  Player& player = call.player;
  const int last = std::min(level, call.tables.lastPlayableLevel());
  if (player.playedUntil == 0) return;  // his first levels are still to be reported
  while (player.level < last && player.playedUntil + QUICKEST_WIN <= call.now) {
    player.playedUntil += QUICKEST_WIN;
    openNext(call, player.level);
  }
}

Value describeResults(const Call& call) {
  Value results = Value::map();
  auto rows = call.database.select(
      "SELECT level, score, stars, starts, tries, complete, so_close, used_boosters, bought_moves"
      " FROM results WHERE player = ? ORDER BY level",
      call.player.id);
  while (rows.next()) {
    const auto level = static_cast<int>(rows.integer(0));
    results.set(std::to_string(level), Value::map({{"idLevels", level},
                                                   {"level", level},
                                                   {"loc", call.tables.locationOf(level)},
                                                   {"score", rows.integer(1)},
                                                   {"star", rows.integer(2)},
                                                   {"repeat", rows.integer(3)},
                                                   {"try_to_pass", rows.integer(4)},
                                                   {"complete", rows.integer(5)},
                                                   {"so_close", rows.integer(6)},
                                                   {"used_boosters", rows.integer(7)},
                                                   {"buyed_moves", rows.integer(8)}}));
  }
  return results;
}

}  // namespace ravelo::Levels
