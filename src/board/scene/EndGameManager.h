#pragma once

#include <memory>
#include <optional>

#include "base/Lifetime.h"
#include "base/Value.h"
#include "board/scene/LevelScreen.h"

namespace ravelo {

class BubbleMain;
class Foresight;
class Match3Logic;
struct Match3Event;

// What follows when the rules have ended a level: the game server hears how it went, and the player gets the
// dialog that fits. A level that goes on with bought moves may end again.
//
// A level is won when its goal is reached, whatever happens to its finale. The server hears of it at once,
// with the points that the finale is going to bring.
class EndGameManager : public Lifetime {
 public:
  explicit EndGameManager(BubbleMain& scene);
  ~EndGameManager();

  // The level begins to move.
  void begin();
  bool isWon() const { return _win.has_value(); }

  // The level is lost for good: nobody has bought moves.
  void showLoseDialog();

  // How near the player came to the goal of the level on the screen: {code, value: what is missing, soClose,
  // total, countCollect, procentCollect: from 0 to 1}.
  static Value getFailData();

 private:
  void onAction(const Match3Event& event);
  void onGameWin(const Match3Event& event);
  void onEndGame(const Match3Event& event);
  void onOutOfMoves();
  void reportWin(Match3Logic& ended);

  BubbleMain& _scene;
  std::unique_ptr<Foresight> _foresight;  // none before the level has begun, and where nobody hears of it
  std::optional<LevelEnd> _win;           // as it was reported
};

}  // namespace ravelo
