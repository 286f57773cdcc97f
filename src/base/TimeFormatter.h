#pragma once

#include <optional>
#include <string>

namespace ravelo {

// Writes a duration by a pattern of *DD* days, *HH* hours, *mm* minutes and *ss* seconds; a single letter
// (*H*) writes no leading zero. A unit that the pattern lacks is dropped, not carried into the next.
class TimeFormatter {
 public:
  explicit TimeFormatter(std::string pattern = "*DD*:*HH*:*mm*:*ss*") : _pattern(std::move(pattern)) {}

  std::optional<std::string> format(double seconds) const;  // none unless the duration is above 0

 private:
  std::string _pattern;
};

}  // namespace ravelo
