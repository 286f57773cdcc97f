#pragma once

#include "base/Value.h"

namespace ravelo {

struct Call;

// The wheel of fortune: one free stop a day, more for coins.
namespace Wheel {

Value describe(const Call& call);
// stop_wheel: picks the sector and pays out.
Value stop(Call& call);
// Draws one by its weight.
int pickSector(const Value& sectors);
// info_wheel
Value inform(Call& call);

}  // namespace Wheel
}  // namespace ravelo
