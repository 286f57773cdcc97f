#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Lifetime.h"
#include "match3/bots/Bots.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/log/MovesLog.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

class Match3Logic;
class Value;

// How a game ended.
struct GameResult {
  EndGameType end = EndGameType::NONE;
  int movesLeft = 0;  // before the final cascade turned them into points
  int stars = 0;      // none for a lost game, at least one for a won one
  int score = 0;
  std::uint64_t checksum = 0;  // of the last board, the moves and the score

  bool isWon() const { return end == EndGameType::END_GAME_WIN; }
};

// A level from its first board to its end, without a screen. It has a bus and a log of its own, so games run
// side by side on threads of their own.
//
//   BotGame game(level, 7);
//   if (game.isUsable()) std::cout << game.play(Bots::followHint).score;
class BotGame : public Lifetime {
 public:
  // Reads the level object, which may be shared. The first board comes to rest and gets the start boosters.
  BotGame(const Value& level, std::uint32_t seed);
  ~BotGame();

  // False when the reader has refused the level: errors tell why.
  bool isUsable() const { return _level != nullptr; }
  // What the reader and the rules have complained about so far.
  const std::vector<std::string>& errors() const { return _errors; }
  Match3Logic& level() const { return *_level; }
  bool isOver() const;

  GameResult play(Bot bot);  // to the end, or until the bot is at a loss
  bool playMove(Bot bot);    // false: there is none, or the board refuses it
  // False when a cell holds no drop, or the two are no neighbours that can move.
  bool swap(FieldCoord from, FieldCoord to);
  // An entry of a moves log. False when it doesn't fit the board.
  bool playLogged(const Value& action);
  GameResult result() const;

 private:
  void onMessage(const Match3Event& event);

  Match3EventDispatcher _events;
  MovesLog _movesLog{_events};
  std::vector<std::string> _errors;
  std::unique_ptr<Match3Logic> _level;
  SeededRand _random;
};

}  // namespace ravelo
