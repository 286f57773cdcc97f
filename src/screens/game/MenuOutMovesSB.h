#pragma once

#include <string_view>

#include "screens/game/OutOfMoves.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class Value;

// Tells how near the goal was, and what would help.
class MenuOutMovesSB : public UIContainerSB {
 public:
  MenuOutMovesSB(OutOfMoves* level, MovesOffer offer);

  void onBack() override {}  // nobody gives up by mistake

 private:
  void initialize() override;
  void onHide() override;
  void describe(const Value& fail);
  void showPrice();
  void showContents();
  void dressForHardLevel();

  OutOfMoves& _level;
  const MovesOffer _offer;
};

}  // namespace ravelo
