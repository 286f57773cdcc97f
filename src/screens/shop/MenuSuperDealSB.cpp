#include "screens/shop/MenuSuperDealSB.h"

#include <algorithm>
#include <string>

#include "account/billing/BillingProcessor.h"
#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoManager.h"
#include "base/StringUtils.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "platform/display/Container.h"
#include "platform/loop/Device.h"
#include "screens/shop/CoinsBalancePanelSB.h"
#include "screens/shop/ShopDialog.h"

namespace ravelo {

namespace {

constexpr std::pair<std::string_view, std::string_view> PACKS[] = {{"payer_30", "super_deal_5"},
                                                                   {"payer_20", "super_deal_5"},
                                                                   {"payer_10", "super_deal_4"},
                                                                   {"payer_5", "super_deal_3"},
                                                                   {"payer_2", "super_deal_2"}};

// The server is only now being told that the offer is shown, and its time starts with the answer.
constexpr double SECONDS_TO_START = 5;

constexpr int BOOSTER_PLACES = 2;

std::shared_ptr<Product> packForPlayer() {
  const auto found = std::ranges::find(PACKS, Framework::user().cohort(),
                                       &std::pair<std::string_view, std::string_view>::first);
  return DepositsList::getProductByCode(found != std::end(PACKS) ? found->second : "super_deal_1");
}

}  // namespace

bool MenuSuperDealSB::isConditionsFulfilled(std::string_view) {
  return DepositsList::loaded() && packForPlayer();
}
bool MenuSuperDeal2SB::isConditionsFulfilled(std::string_view placeToShow) {
  return MenuSuperDealSB::isConditionsFulfilled(placeToShow) &&
         (placeToShow == PromoManager::PLACE_PURCHASE_DISMISSED || Framework::user().Life() == 0);
}

void MenuSuperDealSB::initialize() {
  keepOpen(CoinsBalancePanelSB::getInstance().hold());
  _pack = packForPlayer();
  if (!_pack) return hide();
  setText("title|txt_title", _pack->getTitle(Settings::LANGUAGE()));
  setText("btn_buy", _pack->priceString());
  setText("coins|count", std::to_string(_pack->coins()));
  setPicture("icon", Assets::getPackIconByName(CODE));
  setVisible("sale", _pack->discount > 0);
  setText("sale|txt|percent", ShopDialog::percents(_pack->discount));
  showContents();
  animationButton(*onPurchase("btn_buy", &MenuSuperDealSB::buy).container());
  MC()->addEventListener(NodeEvent::ENTER_FRAME, listener(&MenuSuperDealSB::onFrame));
  onFrame();
}

void MenuSuperDealSB::showContents() {
  setVisible("lives", false);
  int slot = 0;
  for (const auto& item : _pack->boosters()) {
    if (item.type == "unlimited_lives") {
      setVisible("lives", true);
      setText("lives|lives_text", Locale::TEx("wheel_reward_unlimlives", item.amount));
    } else if (slot < BOOSTER_PLACES) {
      const auto element = "booster_" + std::to_string(++slot);
      setPicture(element + "|icon", Assets::getBoosterIcon(item.type));
      setText(element + "|count", std::to_string(item.amount));
    }
  }
  while (slot < BOOSTER_PLACES)
    setVisible("booster_" + std::to_string(++slot), false);
}

void MenuSuperDealSB::onFrame() {
  const auto* offer = PromoManager::getPromoInstanceByCode(_promotion);
  if (offer && offer->data.active_interval <= 0) return setVisible("time_panel", false);  // it has no limit
  const int time = PromoManager::timeLeft(_promotion);
  setText("timer", StringUtils::getTextTime(std::max(time, 0)));
  _secondsOpen += 1.0 / Device::FRAMES_PER_SECOND;
  if (time <= 0 && _secondsOpen > SECONDS_TO_START) hide();
}

void MenuSuperDealSB::buy() {
  hide();
  BillingProcessor::requestBuy(_pack);
}

}  // namespace ravelo
