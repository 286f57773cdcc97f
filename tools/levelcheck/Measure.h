#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "match3/bots/BotGame.h"
#include "match3/hints/ShownMove.h"

namespace ravelo {

struct Effort {
  std::uint32_t games = 1000;  // with the seeds 1, 2, 3 ...
  unsigned threads = 1;
  Bot bot = Bots::followHint;
};

// What many games of a level have shown.
struct Measurement {
  bool isUsable = false;
  bool comesToRest = true;              // after every move
  std::string kind;                     // of its goal
  std::vector<std::string> complaints;  // of the reader and the rules, each once
  std::vector<GameResult> games;        // by seed
  double milliseconds = 0;              // a game takes, on one core

  double share(std::uint64_t count) const;  // of all games
  double won() const;
  double withStars(int stars) const;  // exactly so many
  double movesLeft() const;           // mean of the games that were won
  std::uint64_t checksum() const;     // of all games, in the order of their seeds
  // Scores for the stars: one for nine winners in ten, two for every other, three for one game in five.
  std::array<int, 3> fittingStarPoints() const;
};

// The level object of a file, written out or drawn. Throws std::runtime_error.
Value readLevelFile(const std::filesystem::path& file);

Measurement measure(const Value& level, const Effort& effort);

// The moves with which each share of games would be won; none where four times the level's are too few.
std::vector<std::optional<int>> movesToWin(const Value& level, const Effort& effort,
                                           const std::vector<double>& shares);

// What a tutorial wants of a seed: a first board that fits, and a game that can be won by following the
// hints.
struct Wish {
  struct Drop {
    FieldCoord cell;
    std::string name;  // of its colour or its kind
  };
  std::vector<Drop> drops;
  std::vector<ShownMove> moves;  // each can be shown once those before it have been played

  bool isFulfilled(const Value& level, std::uint32_t seed) const;
};
std::vector<std::uint32_t> findSeeds(const Value& level, const Wish& wish, std::size_t count,
                                     unsigned threads);

}  // namespace ravelo
