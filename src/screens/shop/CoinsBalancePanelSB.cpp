#include "screens/shop/CoinsBalancePanelSB.h"

#include "account/shop/DepositsList.h"
#include "platform/text/TextField.h"
#include "screens/shop/MenuShopPacksSB.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/text/MoneyField.h"

namespace ravelo {

CoinsBalancePanelSB::CoinsBalancePanelSB() : UIContainerSB("coins_panel") {
  soundShow = soundHide = {};
}

std::shared_ptr<void> CoinsBalancePanelSB::hold() {
  auto& panel = instanceOf<CoinsBalancePanelSB>();
  auto held = panel._held.lock();
  if (held) return held;
  panel.show();
  held = std::shared_ptr<void>(&panel, [weak = panel.weak_from_this()](void*) {
    const auto shown = std::static_pointer_cast<CoinsBalancePanelSB>(weak.lock());
    if (!shown) return;
    shown->hide();
    shown->_changed.brodcaste();
  });
  panel._held = held;
  panel._changed.brodcaste();
  return held;
}

void CoinsBalancePanelSB::makeRoom(Node& node) {
  auto& panel = instanceOf<CoinsBalancePanelSB>();
  const auto step = [&panel, &node] { node.setVisible(panel._held.expired()); };
  panel._changed.addListener(node, step);
  step();
}

void CoinsBalancePanelSB::initialize() {
  MoneyField::initField(getDialogElement<TextField>("strip|TEXT_GOLD_VALUE"));
  onClick("strip", &CoinsBalancePanelSB::openShop);
}

void CoinsBalancePanelSB::openShop() {
  const bool isOpen = std::dynamic_pointer_cast<MenuShopPacksSB>(PopupManager::current()) != nullptr;
  if (DepositsList::loaded() && !isOpen) PopupManager::showPopup<MenuShopPacksSB>();
}

}  // namespace ravelo
