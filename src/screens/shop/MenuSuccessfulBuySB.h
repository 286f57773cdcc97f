#pragma once

#include <memory>

#include "account/products/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// What a purchase has brought.
class MenuSuccessfulBuySB : public UIContainerSB {
 public:
  static constexpr bool STANDS_ALONE = false;
  explicit MenuSuccessfulBuySB(std::shared_ptr<Product> product)
      : UIContainerSB("dialog_successful_buy", MODAL), _product(std::move(product)) {}

  // The picture that says most about a product; "" for coins and for a mixed one.
  static std::string pictureOf(const Product& product);

 private:
  void initialize() override;

  const std::shared_ptr<Product> _product;
};

}  // namespace ravelo
