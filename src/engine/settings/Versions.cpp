#include "engine/settings/Versions.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"

namespace ravelo {

int Versions::compareVersion(std::string_view comparableVersion, std::string_view version) {
  const auto own = Text::split(version, "."), other = Text::split(comparableVersion, ".");
  for (std::size_t place = 0; place < std::min(own.size(), other.size()); ++place) {
    const double left = std::trunc(Text::leadingNumber(own[place]));
    const double right = std::trunc(Text::leadingNumber(other[place]));
    if (left > right) return 1;
    if (left < right) return -1;
  }
  return 0;
}

}  // namespace ravelo
