#pragma once

#include <cstdint>
#include <string>

#include "base/Value.h"

namespace ravelo {

struct Call;

// Products of the catalogue, for coins and for money.
namespace Shop {

struct Payer {
  std::string status = "not_payer";
  std::string cohort = "not_payer";  // by the price of the last payment
  std::int64_t lastPayment = 0;
};
Payer payer(const Call& call);

// buy_product_by_coins
Value buyForCoins(Call& call);
// billing_debug.php: a payment that costs nothing. There is none in production.
Value payNothing(Call& call);
// billing.php: a store's receipt, which nobody here can check.
Value refuseReceipt(Call& call);
// checkDeposit: has the payment arrived?
Value findPayment(Call& call);
// depositData.php
Value sendCatalogue(Call& call);

}  // namespace Shop
}  // namespace ravelo
