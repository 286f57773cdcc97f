#pragma once

#include <memory>
#include <string>

#include "account/products/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A purchase for money has not gone through, or not yet; the player may try again. Texts are tokens.
class MenuUnSuccessfulBuySB : public UIContainerSB {
 public:
  static constexpr bool STANDS_ALONE = false;
  MenuUnSuccessfulBuySB(std::shared_ptr<Product> product, int quantity, std::string message,
                        std::string title = "purchase_failed_title")
      : UIContainerSB("dialog_unsuccessful_buy", MODAL),
        _product(std::move(product)),
        _quantity(quantity),
        _message(std::move(message)),
        _title(std::move(title)) {}

 private:
  void initialize() override;
  void tryAgain();

  const std::shared_ptr<Product> _product;
  const int _quantity;
  const std::string _message, _title;
};

}  // namespace ravelo
