#pragma once

#include <span>

#include "match3/turn/Match3Logic.h"

namespace ravelo {

// Decides at the end of every move whether the level is over, and says so once.
class EndGameController {
 public:
  EndGameController(Match3Logic& level, EndGameCascade& cascade) : _level(level), _cascade(cascade) {}

  // A win, then a loss, then a shuffle when there is no move.
  void checkConditions();
  // Only the first reason counts. A won game plays its cascade before it announces the end.
  void endGame(EndGameType type);
  // The game goes on after moves were bought, with the specials that came with them.
  void resetLostStatus(std::span<const SpecElementVO> specElements = {});

  EndGameType typeEndGame() const { return _type; }
  bool isGameFinished() const { return _type != EndGameType::NONE; }

 private:
  void startCascade();
  void announce();

  Match3Logic& _level;
  EndGameCascade& _cascade;
  EndGameType _type = EndGameType::NONE;
};

}  // namespace ravelo
