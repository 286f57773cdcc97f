#include "base/StringUtils.h"

#include <algorithm>

#include "base/Base64.h"
#include "base/Date.h"
#include "base/MathUtils.h"
#include "base/TimeFormatter.h"
#include "base/Zlib.h"

namespace ravelo::StringUtils {

namespace {

std::string randomText(int length, std::string_view alphabet) {
  std::string text;
  for (; length > 0; --length)
    text += alphabet[static_cast<std::size_t>(MathUtils::random() * static_cast<double>(alphabet.size()))];
  return text;
}

std::string twoDigits(int number) {
  return (number < 10 ? "0" : "") + std::to_string(number);
}

}  // namespace

std::string ucwords(std::string_view text) {
  std::vector<std::string> words;
  for (std::string_view word : Text::split(text, " "))
    words.push_back(ucfirst(word));
  return Text::join(words, " ");
}

std::string replaceAll(std::string_view text, std::string_view find, std::string_view replacement) {
  return find.empty() ? separate(text, replacement, 1) : Text::replaceAll(text, find, replacement);
}

std::string unescapeEndLine(std::string_view text) {
  return Text::replaceAll(text, "\\n", "\n");
}

bool isNumeric(std::string_view text) {
  return text.find_first_of("0123456789") != std::string_view::npos;
}

std::string getRandomString(int length) {
  return randomText(length, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
}

std::string getRandomNumberedString(int length) {
  return randomText(length, "123456789");
}

std::string substitute(std::string_view text, std::span<const Value> values) {
  if (values.size() == 1 && values[0].isList()) values = values[0].items();
  std::string result(text);
  for (std::size_t number = 0; number < values.size(); ++number)
    result = Text::replaceAll(result, "{" + std::to_string(number) + "}", values[number].toText());
  return result;
}

std::string separate(std::string_view text, std::string_view separator, int groupSize) {
  const auto size = static_cast<std::size_t>(std::max(groupSize, 1));
  std::string separated;
  std::size_t left = Text::length(text);
  for (std::size_t position = 0; position < text.size(); --left) {
    if (position > 0 && left % size == 0) separated += separator;
    const std::size_t from = position;
    Text::nextCharacter(text, position);
    separated += text.substr(from, position - from);
  }
  return std::string(trim(separated));
}

std::string formatInt(double number) {
  return Text::grouped(number);
}

std::string formatPrice(double number, bool withDecimals) {
  std::string price = Text::fixed(number, 2);
  if (!withDecimals && price.ends_with(".00")) price.resize(price.size() - 3);
  return price;
}

std::pair<std::string, std::string> parsePrice(std::string_view text) {
  constexpr std::string_view AMOUNT = "0123456789,.";
  std::string price(text);
  for (std::string_view blank : {" ", "\u00a0", "\u202f"})
    price = Text::replaceAll(price, blank, "");
  const std::size_t from = price.find_first_of(AMOUNT);
  if (from == std::string::npos) return {price, ""};
  std::string amount = price.substr(from, price.find_first_not_of(AMOUNT, from) - from);
  std::erase_if(price, [&](char character) { return AMOUNT.find(character) != std::string_view::npos; });
  return {amount, price};
}

std::string getTimeString(double seconds, std::string_view pattern) {
  return TimeFormatter(std::string(pattern)).format(seconds).value_or("");
}

std::string getTextTime(int seconds) {
  if (seconds < 0) return "";
  const int hours = seconds / 3600;
  return (hours > 0 ? std::to_string(hours) + ":" : "") + twoDigits(seconds / 60 % 60) + ":" +
         twoDigits(seconds % 60);
}

std::string getDateTimeString(const Value& date, std::string_view pattern, bool utc) {
  const double seconds = date.isNumber() ? date.toNumber() : 0;
  const double moment = date.isDate() ? date.dateMilliseconds() : seconds > 0 ? seconds * 1000 : Date::now();
  return Date::format(moment, pattern, utc);
}

std::string B64Encode(std::string_view text, bool compress, bool trimEquals) {
  std::string encoded = compress ? Base64::encode(Zlib::compress(text)) : Base64::encode(text);
  if (trimEquals) std::erase(encoded, '=');
  return encoded;
}

std::string B64Decode(std::string_view text) {
  if (text.empty()) return "";
  if (text == "e30=") return "{}";
  const bool isJson =
      (text.starts_with('{') && text.ends_with('}')) || (text.starts_with('[') && text.ends_with(']'));
  if (isJson) return std::string(text);
  std::string standard(text);
  std::replace(standard.begin(), standard.end(), '-', '/');
  std::replace(standard.begin(), standard.end(), '_', '+');
  std::erase_if(standard, [](char character) { return character == '\r' || character == '\n'; });
  const std::optional<std::string> bytes = Base64::decode(standard);
  if (!bytes) return standard;
  std::string decoded = Zlib::uncompress(*bytes).value_or(*bytes);
  // Many plain words happen to be base64 of something, but hardly ever of text.
  return Text::isValid(decoded) ? decoded : standard;
}

}  // namespace ravelo::StringUtils
