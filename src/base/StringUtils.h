#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "base/Text.h"
#include "base/Value.h"

// The game's own text forms: numbers and times as players read them, and the packed texts that servers
// expect.
namespace ravelo::StringUtils {

// Texts.
inline std::string_view trim(std::string_view text) {
  return Text::trim(text);
}
inline std::string_view ltrim(std::string_view text) {
  return Text::trimLeft(text);
}
inline std::string_view rtrim(std::string_view text) {
  return Text::trimRight(text);
}
inline std::string ucfirst(std::string_view text) {
  return Text::capitalized(text);
}
std::string ucwords(std::string_view text);
// An empty "find" puts the replacement between every two characters.
std::string replaceAll(std::string_view text, std::string_view find, std::string_view replacement);
inline bool startsWith(std::string_view text, std::string_view value) {
  return text.starts_with(value);
}
inline bool endsWith(std::string_view text, std::string_view value) {
  return text.ends_with(value);
}
std::string unescapeEndLine(std::string_view text);  // backslash and n become a line feed
bool isNumeric(std::string_view text);               // holds a digit anywhere
std::string getRandomString(int length);
std::string getRandomNumberedString(int length);

// Puts values into the places {0}, {1} and so on. One list of values counts as the values.
std::string substitute(std::string_view text, std::span<const Value> values);
template <class... Values>
std::string substitute(std::string_view text, const Values&... values) {
  const Value all[] = {Value(values)..., Value()};
  return substitute(text, std::span<const Value>(all, sizeof...(values)));
}

// Numbers.
std::string separate(std::string_view text, std::string_view separator = " ", int groupSize = 3);
std::string formatInt(double number);  // 1 234 567
std::string formatPrice(double number, bool withDecimals = false);
std::pair<std::string, std::string> parsePrice(std::string_view text);  // amount and currency

// Times.
std::string getTimeString(double seconds, std::string_view pattern = "*HH*:*mm*:*ss*");  // "" unless above 0
std::string getTextTime(int seconds);                                                    // 1:02:05 or 01:05
// A date, or seconds since 1970; anything else means now.
std::string getDateTimeString(const Value& date = {}, std::string_view pattern = "yyyy-MM-dd HH:mm:ss",
                              bool utc = false);

// Base64 as servers send and expect it. Decoding never fails: what is no base64 comes back as text, but not
// always unchanged.
std::string B64Encode(std::string_view text, bool compress = false, bool trimEquals = false);
std::string B64Decode(std::string_view text);

}  // namespace ravelo::StringUtils
