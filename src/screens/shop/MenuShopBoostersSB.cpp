#include "screens/shop/MenuShopBoostersSB.h"

#include "account/billing/DepositsList.h"
#include "board/view/Assets.h"
#include "engine/locale/Locale.h"
#include "screens/shop/CoinsBalancePanelSB.h"

namespace ravelo {

namespace {

constexpr int PACKS = 4;

}  // namespace

void MenuShopBoostersSB::initialize() {
  ShopDialog::initialize();
  keepOpen(CoinsBalancePanelSB::getInstance().hold());
  setText("title|txt_title", Locale::T("booster_" + _boosterName));
  setText("TXT_DESC", Locale::T("booster_description_" + _boosterName));
  for (int number = 0; number < PACKS; ++number) {
    const auto path = "boosters|booster_" + std::to_string(number + 1);
    const auto pack = DepositsList::getProductByCode(_boosterName + "_pack_" + std::to_string(number));
    setVisible(path, pack != nullptr);
    if (!pack) continue;
    setPicture(path + "|icon", Assets::getBoosterIcon(_boosterName));
    setText(path + "|txt_count", std::to_string(pack->total) + "x");
    setText(path + "|BTN_BUY|txt_cost", std::to_string(pack->priceCoins));
    for (const auto* element : {"|sale", "|sale_tag"})
      setVisible(path + element, pack->discount > 0);
    setText(path + "|sale|txt_sale1", percents(pack->discount));
    animationButton(*onPurchase(path + "|BTN_BUY", [this, pack] { buy(pack); }).container());
  }
}

}  // namespace ravelo
