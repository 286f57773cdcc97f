#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Work on UTF-8 texts and on numbers written in them. Nothing here asks the device's locale.
namespace ravelo::Text {

// Blanks are the characters with a code of 32 or less; a no-break space is none.
std::string_view trim(std::string_view text);
std::string_view trimLeft(std::string_view text);
std::string_view trimRight(std::string_view text);

std::vector<std::string_view> split(std::string_view text, std::string_view separator);
std::string join(std::span<const std::string> parts, std::string_view separator);
std::string join(std::span<const std::string_view> parts, std::string_view separator);
std::string replaceAll(std::string_view text, std::string_view find, std::string_view replacement);

// Characters. Whatever is no UTF-8 counts as U+FFFD, a character for each broken sequence.
std::size_t length(std::string_view text);
char32_t nextCharacter(std::string_view text, std::size_t& position);  // moves the position behind it
std::u32string characters(std::string_view text);
void append(std::string& text, char32_t character);
std::string_view head(std::string_view text, std::size_t characters);  // never cuts one apart
bool isValid(std::string_view text);
std::string repaired(std::string_view text);  // with U+FFFD for each broken sequence

// Case of Latin, Greek, Cyrillic and Armenian letters.
char32_t toUpper(char32_t character);
char32_t toLower(char32_t character);
std::string toUpper(std::string_view text);
std::string toLower(std::string_view text);
std::string capitalized(std::string_view text);  // the first character alone
bool equalsIgnoreCase(std::string_view left, std::string_view right);

// For one value of a URL's query or path: all but letters, digits and -_.~ is escaped.
std::string percentEncode(std::string_view text);
std::string percentDecode(std::string_view text);  // keeps a "%" that begins no escape

// Numbers to text.
std::string fromNumber(double number);           // shortest form that reads back the same: 0.1, 1e+21
std::string fixed(double number, int decimals);  // halves away from zero, never "-0.00"
std::string grouped(double number, char separator = ' ');  // 1 234 567, a whole number in groups of three

// Text to numbers.
double toNumber(std::string_view text);          // the whole text, blanks around it aside; "" is 0, else NaN
double leadingNumber(std::string_view text);     // the longest decimal number in front; none gives NaN
std::int32_t leadingInt(std::string_view text);  // sign and digits in front; none gives 0
std::uint32_t wrapToUint(double number);         // cut toward zero, wrapped at 2^32; not finite gives 0

}  // namespace ravelo::Text
