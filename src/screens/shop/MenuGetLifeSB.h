#pragma once

#include "screens/shop/ShopDialog.h"

namespace ravelo {

// How many lives there are and when the next one comes. Whoever has none can buy one.
class MenuGetLifeSB : public ShopDialog {
 public:
  MenuGetLifeSB() : ShopDialog("dialog_shop_lives") {}

 private:
  void initialize() override;
  void showTimer();
  void buyLife();
};

}  // namespace ravelo
