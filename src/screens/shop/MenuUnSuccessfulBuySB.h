#pragma once

#include <memory>
#include <string>

#include "account/shop/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// Nothing was bought for money; the player may try again.
class MenuUnSuccessfulBuySB : public UIContainerSB {
 public:
  MenuUnSuccessfulBuySB(std::shared_ptr<Product> product, int quantity, std::string message)
      : UIContainerSB("dialog_unsuccessful_buy", MODAL),
        _product(std::move(product)),
        _quantity(quantity),
        _message(std::move(message)) {}

 private:
  void initialize() override;
  void tryAgain();

  const std::shared_ptr<Product> _product;
  const int _quantity;
  const std::string _message;  // a token
};

}  // namespace ravelo
