#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "account/products/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Packs for money. First a few that suit the player; a button shows them all.
class MenuShopPacksSB : public UIContainerSB {
 public:
  MenuShopPacksSB() : UIContainerSB("dialog_shop_packs", MODAL) {}

 private:
  using Packs = std::vector<std::shared_ptr<Product>>;

  void initialize() override;

  void showSome();
  void showAll();
  // Packs are counted from 1, the smallest first.
  void addSpecialPack(int place);
  void addCoinsPack(int place);
  std::string addRow(std::string_view document, const std::shared_ptr<Product>& pack);
  void buy(const std::shared_ptr<Product>& pack);

  Packs _specialPacks, _coinsPacks;
};

}  // namespace ravelo
