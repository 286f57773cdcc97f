#pragma once

#include <memory>

#include "base/Signal.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// The player's coins, above most dialogs that sell something. A touch opens the shop.
class CoinsBalancePanelSB : public UIContainerSB {
 public:
  static CoinsBalancePanelSB& getInstance() { return instanceOf<CoinsBalancePanelSB>(); }
  CoinsBalancePanelSB();

  // Hides something that stands in its place for as long as it is there.
  static void makeRoom(Node& node);
  // Some coins fly from it to what they pay for, or to it from where they were won.
  static void spendOn(const Node& thing) { fly(thing, false); }
  static void earnFrom(const Node& thing) { fly(thing, true); }

 private:
  void initialize() override;
  void onHide() override { _changed.brodcaste(); }
  void openShop();
  static void fly(const Node& thing, bool isHomewards);

  Signal<CoinsBalancePanelSB> _changed{*this};  // it has come or gone
};

}  // namespace ravelo
