#include "screens/shop/ShopDialog.h"

#include "account/shop/Shop.h"
#include "platform/display/Container.h"
#include "screens/shop/CoinsBalancePanelSB.h"
#include "screens/shop/MenuSuccessfulBuySB.h"
#include "screens/shop/Shops.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

void ShopDialog::initialize() {
  _coins = CoinsBalancePanelSB::hold();
}

void ShopDialog::onBack() {
  if (!_isBuying) hide();
}
void ShopDialog::onDefault() {
  if (!_isBuying) UIContainerSB::onDefault();
}

void ShopDialog::lock(bool isBuying) {
  _isBuying = isBuying;
  MC()->setTouchable(!isBuying);
}

void ShopDialog::buy(const std::shared_ptr<Product>& product) {
  lock(true);
  Shop::instance().buy(product, alive([this, product](Purchase result) {
                         lock(false);
                         if (!Shops::tell(result)) return;
                         hide();
                         PopupManager::showPopup<MenuSuccessfulBuySB>(product);
                       }));
}

}  // namespace ravelo
