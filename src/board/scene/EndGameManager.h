#pragma once

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

class BubbleMain;
struct Match3Event;

// What follows when the rules have ended a level: the game server hears how it went, and the player gets the
// dialog that fits. A level that goes on with bought moves may end again.
class EndGameManager : public Lifetime {
 public:
  explicit EndGameManager(BubbleMain& scene);

  // The level is lost for good: nobody has bought moves.
  void showLoseDialog();

  // How near the player came to the goal of the level on the screen: {code, value: what is missing, soClose,
  // total, countCollect, procentCollect: from 0 to 1}.
  static Value getFailData();

 private:
  void onEndGame(const Match3Event& event);
  void onWin();
  void onOutOfMoves();

  BubbleMain& _scene;
};

}  // namespace ravelo
