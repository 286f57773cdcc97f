#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "account/products/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// One pack for money, as long as the offer runs. Which one it is depends on what the player has paid before.
class MenuSuperDealSB : public UIContainerSB {
 public:
  // Seconds for which the offer still runs; 0 or less once it is over.
  using TimeLeft = std::function<int()>;
  explicit MenuSuperDealSB(TimeLeft timeLeft)
      : UIContainerSB("dialog_super_deal", MODAL), _timeLeft(std::move(timeLeft)) {}

  static constexpr std::string_view CODE = "super_deal";  // of the promotion
  static bool isConditionsFulfilled(std::string_view placeToShow);

 private:
  void initialize() override;
  void onHide() override { _coins.reset(); }
  void showContents();
  void onFrame();
  void buy();

  const TimeLeft _timeLeft;
  std::shared_ptr<Product> _pack;
  std::shared_ptr<void> _coins;
  double _secondsOpen = 0;
};

// The same for those who have changed their mind, or have no lives.
class MenuSuperDeal2SB : public MenuSuperDealSB {
 public:
  using MenuSuperDealSB::MenuSuperDealSB;

  static constexpr std::string_view CODE = "super_deal2";
  static bool isConditionsFulfilled(std::string_view placeToShow);
};

}  // namespace ravelo
