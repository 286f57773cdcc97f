#pragma once

#include <functional>
#include <memory>
#include <string>

#include "account/products/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A dialog that sells for coins. While it buys, nothing can be pressed.
class ShopDialog : public UIContainerSB {
 public:
  void onBack() override;

  static std::string percents(double discount) { return std::to_string(std::lround(discount * 100)) + "%"; }

 protected:
  explicit ShopDialog(std::string_view document) : UIContainerSB(document, MODAL) {}

  void initialize() override;

  // What was bought is shown, and the dialog goes. Without enough coins the coin shop opens, and the dialog
  // is back after it.
  void buy(const std::shared_ptr<Product>& product);

 private:
  void lock(bool isLocked);

  bool _isLocked = false;
};

}  // namespace ravelo
