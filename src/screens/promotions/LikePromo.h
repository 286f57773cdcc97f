#pragma once

#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Asks the player on the web to like the game's page: so many do already, and the next round number is near.
// The page has the button for it and tells when it was clicked.
class LikePromo : public UIContainerSB {
 public:
  LikePromo() : UIContainerSB("dialog_promo_like", MODAL) {}

  // 83,334 people want to become 110,000.
  static int targetOf(int likes);

  // The page takes its button away.
  static void hidePageButton();

 private:
  void initialize() override;
  void onHide() override { hidePageButton(); }
  void showLikes(int likes);
};

}  // namespace ravelo
