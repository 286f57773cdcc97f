#pragma once

#include <memory>

#include "screens/start_end/LevelDialogSB.h"

namespace ravelo {

class ScoreListSB;

// A level was won: its stars and the player's place among the best.
class MenuLevelWonSB : public LevelDialogSB {
 public:
  MenuLevelWonSB(const LevelEnd& end, const LevelDialogs::Ways& ways);
  ~MenuLevelWonSB() override;
  void onBack() override;

 private:
  void initialize() override;
  void onShowCompleted() override;
  void dressHard();
  void begin();
  void showStar(int star);
  void offerToFriends();
  void share();
  void onShared(const Event& event);

  const LevelEnd _end;
  std::unique_ptr<ScoreListSB> _scores;
  bool _isLocked = true;  // until its keys have come
};

}  // namespace ravelo
