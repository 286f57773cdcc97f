#include "screens/shop/ShopDialog.h"

#include "account/shop/Shop.h"
#include "platform/display/Container.h"
#include "screens/shop/MenuSuccessfulBuySB.h"
#include "screens/shop/Shops.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

void ShopDialog::initialize() {
  lock(Shop::instance().isBuying());
}

void ShopDialog::onBack() {
  if (!_isLocked) hide();
}

void ShopDialog::lock(bool isLocked) {
  _isLocked = isLocked;
  MC()->setTouchable(!isLocked);
}

// While the server can't be reached, the player is asked to try again. This dialog gives way to the question
// and is made anew after it, so the answer may find another one than has asked.
void ShopDialog::buy(const std::shared_ptr<Product>& product) {
  lock(true);
  Shop::instance().buy(product, [product](Purchase result) {
    const auto dialog = std::dynamic_pointer_cast<ShopDialog>(PopupManager::current());
    if (dialog) dialog->lock(false);
    if (!Shops::tell(result)) return;
    dialog ? PopupManager::replacePopup<MenuSuccessfulBuySB>(product)
           : PopupManager::showPopup<MenuSuccessfulBuySB>(product);
  });
}

}  // namespace ravelo
