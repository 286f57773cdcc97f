#pragma once

#include <memory>

#include "base/Value.h"

namespace ravelo {

class Product;

// How a purchase for money has ended. The events FwEventType::BILLING_REQUEST_BUY_... bring one:
//
//   const auto result = event.data.native<PurchaseResult>();
struct PurchaseResult {
  // Of one that has failed.
  enum class Money {
    KEPT,  // nothing was charged
    // It may be gone: the billing server has not confirmed the order yet. Whoever buys the same again goes on
    // from there and pays nothing more.
    UNCONFIRMED,
    // It is gone, as the payer's side says, but the billing server won't have it.
    REJECTED,
  };

  std::shared_ptr<Product> product;
  int quantity = 1;
  Value response = {};  // the answer that decided it: the store's, or the billing server's
  Money money = Money::KEPT;
};

}  // namespace ravelo
