#include "base/TimeFormatter.h"

#include <cstdint>
#include <string_view>

namespace ravelo {

std::optional<std::string> TimeFormatter::format(double seconds) const {
  constexpr double LONGEST = 1e15;
  if (!(seconds > 0) || seconds > LONGEST) return std::nullopt;
  struct Unit {
    std::string_view twoLetters, oneLetter;
    std::int64_t seconds;
  };
  constexpr Unit UNITS[] = {
      {"*DD*", "*D*", 86400}, {"*HH*", "*H*", 3600}, {"*mm*", "*m*", 60}, {"*ss*", "*s*", 1}};

  std::string text = _pattern;
  auto rest = static_cast<std::int64_t>(seconds);
  for (const Unit& unit : UNITS) {
    std::string amount = std::to_string(rest / unit.seconds);
    rest %= unit.seconds;
    std::string_view placeholder = unit.twoLetters;
    std::size_t place = text.find(placeholder);
    if (place != std::string::npos) {
      if (amount.size() < 2) amount.insert(0, "0");
    } else {
      placeholder = unit.oneLetter;
      place = text.find(placeholder);
    }
    if (place != std::string::npos) text.replace(place, placeholder.size(), amount);
  }
  return text;
}

}  // namespace ravelo
