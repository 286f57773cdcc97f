#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;
class Form;

// Crashes (exception.php), what goes wrong with social networks (graphproxy.php), letters to the support (the
// support address) and what analytics are told (analytics.php) go into the table "reports" of the players'
// file, which keeps the newest of each kind. Everything that comes with them is kept, but no login.
namespace Reports {

Value storeCrash(Call& call);
Value storeNetworkError(Call& call);

Value readLetter(const Form& form);
Value storeLetter(Call& call);
Value readAnalytics(const Form& form);
Value storeAnalytics(Call& call);

}  // namespace Reports
}  // namespace ravelo
