#pragma once

#include <memory>

#include "base/Value.h"

namespace ravelo {

class Product;

// How a purchase for money has ended. The events FwEventType::BILLING_REQUEST_BUY_... bring one:
//
//   const auto result = event.data.native<PurchaseResult>();
struct PurchaseResult {
  std::shared_ptr<Product> product;
  int quantity = 1;
  Value response;  // the answer that decided it: the store's, or the billing server's
  // Failed, but the money may be gone: the billing server has not confirmed it yet. Whoever buys the same
  // again goes on from there and pays nothing more.
  bool isUnconfirmed = false;
};

}  // namespace ravelo
