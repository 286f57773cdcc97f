#include "server/Player.h"

#include <algorithm>

#include "server/Database.h"

namespace ravelo {

Player Player::load(Database& database, std::int64_t id) {
  Player player;
  auto rows = database.select(
      "SELECT id, first_visit, last_visit, level, coins, lives, life_time, stake,"
      " total_moves, next_free_spin, last_share, sound_level, played_until FROM players WHERE id = ?",
      id);
  if (!rows.next()) return player;
  player.id = rows.integer(0);
  player.firstVisit = rows.integer(1);
  player.lastVisit = rows.integer(2);
  player.level = static_cast<int>(rows.integer(3));
  player.coins = rows.integer(4);
  player.lives = static_cast<int>(rows.integer(5));
  player.lifeTime = rows.integer(6);
  player.stake = static_cast<int>(rows.integer(7));
  player.totalMoves = rows.integer(8);
  player.nextFreeSpin = rows.integer(9);
  player.lastShare = rows.integer(10);
  player.soundLevel = rows.text(11);
  player.playedUntil = rows.integer(12);
  return player;
}

void Player::save(Database& database) const {
  database.change(
      "UPDATE players SET last_visit = ?, level = ?, coins = ?, lives = ?, life_time = ?,"
      " stake = ?, total_moves = ?, next_free_spin = ?, last_share = ?, sound_level = ?,"
      " played_until = ? WHERE id = ?",
      lastVisit, level, coins, lives, lifeTime, stake, totalMoves, nextFreeSpin, lastShare, soundLevel,
      playedUntil, id);
}

void Player::gainLives(int count, int maximum) {
  lives = std::max(lives, std::min(lives + count, maximum));
}

void Player::takeLife(int maximum, std::int64_t now) {
  // A game that is told of late may be older than the last life that has come back.
  if (lives >= maximum) lifeTime = playedUntil == 0 ? now : std::max(lifeTime, now);
  --lives;
}

void Player::regainLives(int maximum, std::int64_t period, std::int64_t now) {
  while (lives < maximum && now - lifeTime >= period) {
    lifeTime += period;
    ++lives;
  }
}

}  // namespace ravelo
