#pragma once

#include <cstdint>
#include <string>

namespace ravelo {

class Database;

// What the server knows of one player, besides results, items and mail.
struct Player {
  std::int64_t id = 0;
  std::int64_t firstVisit = 0;
  std::int64_t lastVisit = 0;  // 0 until the game has been entered once
  int level = 1;               // the highest one that is open
  std::int64_t coins = 0;
  int lives = 0;
  std::int64_t lifeTime = 0;  // the next life counts from here
  int stake = 0;              // lives that the level under way has cost; below 0, given back meanwhile
  std::int64_t totalMoves = 0;
  std::int64_t nextFreeSpin = 0;
  std::int64_t lastShare = 0;
  std::string soundLevel;
  std::int64_t playedUntil = 0;  // what he played up to then is known here; 0 before the first level

  bool operator==(const Player&) const = default;

  static Player load(Database& database, std::int64_t id);
  void save(Database& database) const;

  void gainLives(int count, int maximum);
  void takeLife(int maximum, std::int64_t now);
  // Lives come back with time, one a period, by the same rule as in the game.
  void regainLives(int maximum, std::int64_t period, std::int64_t now);
};

}  // namespace ravelo
