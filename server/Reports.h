#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;

// Crashes (exception.php), what goes wrong with social networks (graphproxy.php) and letters to the support
// (the support address) go into the table "reports" of the players' file. Logs and account data that come
// with them are not kept: they may hold keys.
namespace Reports {

Value storeCrash(Call& call);
Value storeNetworkError(Call& call);
Value storeLetter(Call& call);

}  // namespace Reports
}  // namespace ravelo
