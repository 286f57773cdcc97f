#pragma once

#include <string_view>

namespace ravelo {

// Codes of countries: two letters to three.
class Countries {
 public:
  static constexpr std::string_view defaultCountry = "WDW";  // the whole world

  static std::string_view ISO2toISO3(std::string_view iso2);  // "" for an unknown one
  static bool isDefined(std::string_view iso3);
};

}  // namespace ravelo
