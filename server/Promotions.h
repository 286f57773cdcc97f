#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;

// Which promotions there are, and what each player has seen of them (promos.php).
namespace Promotions {

Value list(Call& call);  // loadPromos

// promoForUserShowed, promoForUserCompleted, promoDontShowAgain: each answers with the whole history.
Value noteShown(Call& call);
Value noteCompleted(Call& call);
Value noteNeverAgain(Call& call);

// The player has paid for what an offer sells: it is over.
void completeOffers(const Call& call, const Value& product);

Value describeHistory(const Call& call);  // code -> dates and counts

}  // namespace Promotions
}  // namespace ravelo
