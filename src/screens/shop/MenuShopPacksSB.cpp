#include "screens/shop/MenuShopPacksSB.h"

#include <algorithm>
#include <array>
#include <string>

#include "account/billing/BillingProcessor.h"
#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "platform/controls/Button.h"
#include "platform/controls/ScrollContainer.h"
#include "screens/shop/CoinsBalancePanelSB.h"
#include "screens/shop/ShopDialog.h"

namespace ravelo {

namespace {

constexpr int BOOSTER_PLACES = 4, COIN_PICTURES = 6;
constexpr double KEY_HEIGHT = 44;  // the room that the key at the list's end leaves

// The packs that a player sees at first: one special pack, and three of coins. Whoever pays sees the dearest
// ones first.
struct Choice {
  std::string_view status, cohort;  // "": any
  int special;
  int coins[3];
};
constexpr Choice CHOICES[] = {
    {"active_payer", "payer_30", 6, {4, 5, 6}}, {"active_payer", "payer_20", 5, {3, 4, 5}},
    {"active_payer", "payer_10", 4, {3, 4, 5}}, {"active_payer", "payer_5", 3, {2, 3, 4}},
    {"active_payer", "payer_2", 2, {2, 3, 4}},  {"active_payer", "", 2, {1, 2, 4}},
    {"not_active_payer", "", 2, {1, 2, 4}},     {"", "", 1, {1, 2, 4}},
};

bool isPaying() {
  return Framework::user().PayerStatus() == "active_payer";
}

std::vector<std::shared_ptr<Product>> packsOf(std::string_view group) {
  auto packs = DepositsList::getListByGroupAndType(group, "pack");
  std::ranges::stable_sort(packs, {}, [](const auto& pack) { return pack->coins(); });
  return packs;
}

}  // namespace

void MenuShopPacksSB::initialize() {
  keepOpen(CoinsBalancePanelSB::getInstance().hold());
  _coinsPacks = packsOf("kassa");
  _specialPacks = packsOf("special_coins_pack");
  showSome();
  animationButton(*onClick("btn_more_offers", &MenuShopPacksSB::showAll).container());
}

void MenuShopPacksSB::showSome() {
  const auto& user = Framework::user();
  const auto choice = std::ranges::find_if(CHOICES, [&](const Choice& row) {
    return (row.status.empty() || row.status == user.PayerStatus()) &&
           (row.cohort.empty() || row.cohort == user.cohort());
  });
  addSpecialPack(choice->special);
  auto places = std::to_array(choice->coins);
  if (isPaying()) std::ranges::reverse(places);
  for (const int place : places)
    addCoinsPack(place);
}

void MenuShopPacksSB::showAll() {
  const auto packs = getDialogElement<ScrollContainer>("packs");
  packs->removeChildren();
  packs->setHeight(packs->height() + KEY_HEIGHT);
  setVisible("btn_more_offers", false);
  const auto addAll = [this](int first, int last, void (MenuShopPacksSB::*add)(int)) {
    for (int place = first; place <= last; ++place)
      (this->*add)(isPaying() ? first + last - place : place);
  };
  const bool isFirstForAll = Framework::user().PayerStatus() == "not_payer";
  addAll(isFirstForAll ? 1 : 2, static_cast<int>(_specialPacks.size()), &MenuShopPacksSB::addSpecialPack);
  addAll(1, static_cast<int>(_coinsPacks.size()), &MenuShopPacksSB::addCoinsPack);
}

// A row's elements are found below the path that is returned.
std::string MenuShopPacksSB::addRow(std::string_view document, const std::shared_ptr<Product>& pack) {
  const auto row = SBuilder::build(document);
  row->name = pack->code;
  getDialogElement<ScrollContainer>("packs")->addChild(row);

  const auto path = "packs|" + pack->code + "|";
  const auto key = getDialogElement<Button>(path + "btn_buy");
  auto area = key->textArea();  // a tag with the percents may lie over its left end
  area.x += 0.075 * area.width;
  area.width *= 0.85;
  key->setTextArea(area);
  setText(path + "btn_buy", pack->priceString());
  setText(path + "coins|txt_number", std::to_string(pack->coins()));
  setText(path + "sale|txt_sale1", ShopDialog::percents(pack->discount));
  for (const auto* element : {"sale", "sale_tag"})
    setVisible(path + element, pack->discount > 0);
  animationButton(*onPurchase(path + "btn_buy", [this, pack] { buy(pack); }).container());
  return path;
}

void MenuShopPacksSB::addSpecialPack(int place) {
  if (place < 1 || place > static_cast<int>(_specialPacks.size())) return;
  const auto& pack = _specialPacks[static_cast<std::size_t>(place - 1)];
  const auto path = addRow("container_special_pack", pack);
  setPicture(path + "icon", Assets::getPackIconByName(pack->code));
  setText(path + "txt_title", pack->getTitle(Settings::LANGUAGE()));
  const auto boosters = pack->boosters();
  for (int slot = 1; slot <= BOOSTER_PLACES; ++slot) {
    const auto element = path + "booster_" + std::to_string(slot);
    const bool isFull = slot <= static_cast<int>(boosters.size());
    setVisible(element, isFull);
    if (!isFull) continue;
    const auto& booster = boosters[static_cast<std::size_t>(slot - 1)];
    setPicture(element + "|icon", Assets::getBoosterIcon(booster.type));
    setText(element + "|txt_number", std::to_string(booster.amount));
  }
}

void MenuShopPacksSB::addCoinsPack(int place) {
  if (place < 1 || place > static_cast<int>(_coinsPacks.size())) return;
  const auto& pack = _coinsPacks[static_cast<std::size_t>(place - 1)];
  const auto path = addRow("container_coins_pack", pack);
  setPicture(path + "icon", "coins_pack_" + std::to_string(std::min(place, COIN_PICTURES)));

  const bool isBest = pack->tag == "best_deal", isPopular = pack->tag == "most_popular";
  setText(path + "tag|txt_tag", Locale::T(isBest ? "shop_best_value" : "shop_most_popular"));
  for (const auto* element : {"most_popular", "tag"})
    setVisible(path + element, isBest || isPopular);

  setVisible(path + "unlimit_lives", false);
  for (const auto& booster : pack->boosters()) {
    if (booster.type != "unlimited_lives") continue;
    setVisible(path + "unlimit_lives", true);
    setText(path + "unlimit_lives|txt_number", Locale::applyNumberSuffix(booster.amount, Locale::T("hours")));
  }
}

void MenuShopPacksSB::buy(const std::shared_ptr<Product>& pack) {
  hide();
  BillingProcessor::requestBuy(pack);
}

}  // namespace ravelo
