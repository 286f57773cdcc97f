#pragma once

#include <memory>
#include <string_view>

#include "account/products/Product.h"
#include "account/promotions/PromoCodes.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// One pack for money, as long as the offer runs. Which one it is depends on what the player has paid before.
class MenuSuperDealSB : public UIContainerSB {
 public:
  static constexpr std::string_view CODE = PromoCodes::SUPER_DEAL;
  explicit MenuSuperDealSB(std::string_view promotion = CODE)
      : UIContainerSB("dialog_super_deal", MODAL), _promotion(promotion) {}

  static bool isConditionsFulfilled(std::string_view placeToShow);

 private:
  void initialize() override;
  void showContents();
  void onFrame();
  void buy();

  const std::string_view _promotion;
  std::shared_ptr<Product> _pack;
  double _secondsOpen = 0;
};

// The same for those who have changed their mind, or have no lives.
class MenuSuperDeal2SB : public MenuSuperDealSB {
 public:
  static constexpr std::string_view CODE = PromoCodes::SUPER_DEAL2;
  MenuSuperDeal2SB() : MenuSuperDealSB(CODE) {}

  static bool isConditionsFulfilled(std::string_view placeToShow);
};

}  // namespace ravelo
