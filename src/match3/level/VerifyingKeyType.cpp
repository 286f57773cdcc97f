#include "match3/level/VerifyingKeyType.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "match3/events/Match3Debug.h"

namespace ravelo {

VerifyingKeyType::VerifyingKeyType(const Value& map, Match3EventDispatcher& bus) : _map(map), _bus(bus) {
  approve(!map.isNone(), "Trying to create a VerifyingKeyType from a null object.");
}

void VerifyingKeyType::approve(bool value, std::string_view message, std::string_view key) const {
  if (!value) Match3Debug::error(_bus, std::string(message).append(key));
}

bool VerifyingKeyType::has(std::string_view key) const {
  _asked.push_back(key);
  return _map.has(key);
}

std::string VerifyingKeyType::getAsString(std::string_view key) const {
  approve(has(key), "Trying to get a STRING key that doesn't exist and has no default value: ", key);
  return _map[key].toText();
}

double VerifyingKeyType::getAsNumber(std::string_view key, double fallback) const {
  if (!has(key)) {
    approve(!std::isnan(fallback),
            "Trying to get a NUMBER key that doesn't exist and has no default value: ", key);
    return fallback;
  }
  const double number = _map[key].leadingNumber();
  approve(!std::isnan(number), "Trying to get an INT that is NaN: ", key);
  approve(std::isfinite(number), "Trying to get an INT that is not finite: ", key);
  return number;
}

int VerifyingKeyType::getAsInt(std::string_view key) const {
  const double number = getAsNumber(key);
  const int result = Value(number).toInt();
  approve(number >= -2147483648.0 && number <= 2147483647.0, "The expected integer is out of range: ", key);
  approve(result == number, "Trying to get an int that has decimals: ", key);
  return result;
}

bool VerifyingKeyType::getAsBool(std::string_view key) const {
  const std::string text = Text::toLower(getAsString(key));
  const bool isTrue = text == "1" || text == "true";
  approve(isTrue || text == "0" || text == "false",
          "Trying to get a boolean that has invalid format (must be 'true', 'false', '0' or '1'): ", key);
  return isTrue;
}

Value VerifyingKeyType::getAsArray(std::string_view key) const {
  approve(has(key), "Trying to get a non existing array: ", key);
  const Value& value = _map[key];
  approve(value.isList(), "The field is not an array. String to array has not been implemented yet: ", key);
  return value.isList() ? value : Value();
}

Value VerifyingKeyType::getAsObject(std::string_view key) const {
  approve(has(key), "Trying to get a non existing object from typed key value ", key);
  return _map[key];
}

std::vector<std::string> VerifyingKeyType::unread() const {
  std::vector<std::string> keys;
  for (const auto& [key, value] : _map.entries())
    if (std::ranges::find(_asked, key) == _asked.end()) keys.push_back(key);
  return keys;
}

}  // namespace ravelo
