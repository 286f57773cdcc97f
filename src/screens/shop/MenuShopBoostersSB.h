#pragma once

#include <string>

#include "screens/shop/ShopDialog.h"

namespace ravelo {

// Four packs of one booster.
class MenuShopBoostersSB : public ShopDialog {
 public:
  explicit MenuShopBoostersSB(std::string boosterName)
      : ShopDialog("dialog_shop_boosters"), _boosterName(std::move(boosterName)) {}

 private:
  void initialize() override;

  const std::string _boosterName;
};

}  // namespace ravelo
