#pragma once

#include <functional>
#include <memory>
#include <string>

#include "account/products/Product.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// A dialog that sells for coins. They stand above it; and while it buys, nothing can be pressed.
class ShopDialog : public UIContainerSB {
 public:
  void onBack() override;

  static std::string percents(double discount) { return std::to_string(std::lround(discount * 100)) + "%"; }

 protected:
  explicit ShopDialog(std::string_view document) : UIContainerSB(document, MODAL) {}

  void initialize() override;
  void onHide() override { _coins.reset(); }

  // What was bought is shown, and the dialog goes. Without enough coins the coin shop opens, and the dialog
  // is back after it.
  void buy(const std::shared_ptr<Product>& product);

 private:
  void lock(bool isLocked);

  std::shared_ptr<void> _coins;
  bool _isLocked = false;
};

}  // namespace ravelo
