#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "base/Text.h"

namespace ravelo::Text {

namespace {

constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();

bool isDigit(char character) {
  return character >= '0' && character <= '9';
}

}  // namespace

// Numbers to text

std::string fromNumber(double number) {
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
  if (number == 0) return "0";
  char text[32];
  const double size = std::abs(number);
  if (size >= 1e-6 && size < 9007199254740992.0)
    return {text, std::to_chars(text, text + sizeof text, number, std::chars_format::fixed).ptr};

  char* const end = std::to_chars(text, text + sizeof text, size, std::chars_format::scientific).ptr;
  char* const mark = std::find(text, end, 'e');
  std::string digits(text, mark);
  int exponent = 0;
  std::from_chars(mark + (mark[1] == '+' ? 2 : 1), end, exponent);
  std::string result = number < 0 ? "-" : "";
  if (exponent >= 0 && exponent < 21) {
    if (digits.size() > 1) digits.erase(1, 1);
    digits.resize(static_cast<std::size_t>(exponent) + 1, '0');
    return result += digits;
  }
  result += digits;
  result += exponent < 0 ? "e" : "e+";
  return result += std::to_string(exponent);
}

std::string fixed(double number, int decimals) {
  if (!std::isfinite(number)) return fromNumber(number);
  decimals = std::clamp(decimals, 0, 20);
  char text[400];
  const auto write = [&](int places) {
    return std::to_chars(text, text + sizeof text, number, std::chars_format::fixed, places).ptr;
  };
  // An exact half, which the library would round to the even side.
  const double scaled = std::ldexp(number, decimals + 1);
  if (number != std::trunc(number) && scaled == std::trunc(scaled) && write(decimals + 1)[-1] == '5')
    number = std::nextafter(number, number > 0 ? HUGE_VAL : -HUGE_VAL);
  std::string result(text, write(decimals));
  if (result[0] == '-' && result.find_first_not_of("-0.") == std::string::npos) result.erase(0, 1);
  return result;
}

std::string grouped(double number, char separator) {
  if (std::isnan(number)) return "0";
  std::string text = fixed(std::round(number), 0);
  if (!std::isfinite(number)) return text;
  const std::size_t firstDigit = text[0] == '-' ? 1 : 0;
  for (std::size_t place = text.size(); place > firstDigit + 3;) {
    place -= 3;
    text.insert(place, 1, separator);
  }
  return text;
}

// Text to numbers

namespace {

// Reads sign, digits, fraction and exponent, or "Infinity". The text behind the number remains.
double takeNumber(std::string_view& text) {
  std::string_view rest = text;
  const bool isNegative = !rest.empty() && rest[0] == '-';
  if (isNegative || (!rest.empty() && rest[0] == '+')) rest.remove_prefix(1);
  double number = std::numeric_limits<double>::infinity();
  if (rest.starts_with("Infinity")) {
    text = rest.substr(8);
    return isNegative ? -number : number;
  }
  // The library would take "inf" and "nan" for numbers.
  const bool begins =
      !rest.empty() && (isDigit(rest[0]) || (rest[0] == '.' && rest.size() > 1 && isDigit(rest[1])));
  if (!begins) return NOT_A_NUMBER;
  const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
  if (error == std::errc::result_out_of_range) {
    // Too small or too large? Its whole digits and its exponent tell.
    const std::string_view written(rest.data(), static_cast<std::size_t>(end - rest.data()));
    const std::size_t mark = written.find_first_of("eE");
    const bool isSmall =
        mark == std::string_view::npos ? written[0] == '0' || written[0] == '.' : written[mark + 1] == '-';
    number = isSmall ? 0 : std::numeric_limits<double>::infinity();
  }
  text = rest.substr(static_cast<std::size_t>(end - rest.data()));
  return isNegative ? -number : number;
}

}  // namespace

double toNumber(std::string_view text) {
  text = trim(text);
  if (text.empty()) return 0;
  if (text.size() > 2 && text[0] == '0' && (text[1] | 0x20) == 'x') {
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), number, 16);
    const bool isWhole = end == text.data() + text.size() && error == std::errc();
    return isWhole ? static_cast<double>(number) : NOT_A_NUMBER;
  }
  const double number = takeNumber(text);
  return text.empty() ? number : NOT_A_NUMBER;
}

double leadingNumber(std::string_view text) {
  text = trimLeft(text);
  return takeNumber(text);
}

std::int32_t leadingInt(std::string_view text) {
  text = trimLeft(text);
  const bool isNegative = !text.empty() && text[0] == '-';
  if (isNegative || (!text.empty() && text[0] == '+')) text.remove_prefix(1);
  double number = 0;
  for (; !text.empty() && isDigit(text[0]); text.remove_prefix(1))
    number = number * 10 + (text[0] - '0');
  return static_cast<std::int32_t>(wrapToUint(isNegative ? -number : number));
}

std::uint32_t wrapToUint(double number) {
  // Nearly every number fits at once.
  if (number > -2147483649.0 && number < 2147483648.0)
    return static_cast<std::uint32_t>(static_cast<std::int32_t>(number));
  if (!std::isfinite(number)) return 0;
  const double wrapped = std::fmod(std::trunc(number), 4294967296.0);
  return static_cast<std::uint32_t>(static_cast<std::int64_t>(wrapped));
}

}  // namespace ravelo::Text
