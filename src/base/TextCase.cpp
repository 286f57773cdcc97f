#include "base/Text.h"

namespace ravelo::Text {

namespace {

// Capital letters and where their small ones stand. A distance of 1 marks alphabets in which capital and
// small letters take turns.
struct Capitals {
  char32_t first, last;
  char32_t distance;
};
constexpr Capitals CAPITALS[] = {
    {'A', 'Z', 32},     {0xc0, 0xd6, 32},    {0xd8, 0xde, 32},    {0x100, 0x12e, 1},  {0x132, 0x136, 1},
    {0x139, 0x147, 1},  {0x14a, 0x176, 1},   {0x179, 0x17d, 1},   {0x1cd, 0x1db, 1},  {0x1de, 0x1ee, 1},
    {0x1f8, 0x21e, 1},  {0x222, 0x232, 1},   {0x386, 0x386, 38},  {0x388, 0x38a, 37}, {0x38c, 0x38c, 64},
    {0x38e, 0x38f, 63}, {0x391, 0x3a1, 32},  {0x3a3, 0x3ab, 32},  {0x400, 0x40f, 80}, {0x410, 0x42f, 32},
    {0x460, 0x480, 1},  {0x48a, 0x4be, 1},   {0x4c0, 0x4c0, 15},  {0x4c1, 0x4cd, 1},  {0x4d0, 0x52e, 1},
    {0x531, 0x556, 48}, {0x1e00, 0x1e94, 1}, {0x1ea0, 0x1efe, 1},
};
constexpr char32_t CAPITAL_Y_DIAERESIS = 0x178, SMALL_Y_DIAERESIS = 0xff;
constexpr char32_t DOTTED_CAPITAL_I = 0x130, DOTLESS_SMALL_I = 0x131;
constexpr char32_t SMALL_FINAL_SIGMA = 0x3c2, SHARP_S = 0xdf;

template <class Change>
std::string changed(std::string_view text, Change change) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();)
    change(result, nextCharacter(text, position));
  return result;
}

void appendUpper(std::string& text, char32_t character) {
  if (character == SHARP_S)
    text += "SS";
  else
    append(text, toUpper(character));
}

}  // namespace

char32_t toLower(char32_t character) {
  if (character < 0x80) return character >= 'A' && character <= 'Z' ? character + 32 : character;
  if (character == CAPITAL_Y_DIAERESIS) return SMALL_Y_DIAERESIS;
  if (character == DOTTED_CAPITAL_I) return 'i';
  for (const Capitals& row : CAPITALS) {
    if (character < row.first || character > row.last) continue;
    return row.distance > 1 || (character - row.first) % 2 == 0 ? character + row.distance : character;
  }
  return character;
}

char32_t toUpper(char32_t character) {
  if (character < 0x80) return character >= 'a' && character <= 'z' ? character - 32 : character;
  if (character == SMALL_Y_DIAERESIS) return CAPITAL_Y_DIAERESIS;
  if (character == DOTLESS_SMALL_I) return 'I';
  if (character == SMALL_FINAL_SIGMA) return 0x3a3;
  for (const Capitals& row : CAPITALS) {
    const char32_t capital = character - row.distance;
    if (capital < row.first || capital > row.last) continue;
    if (row.distance > 1 || (capital - row.first) % 2 == 0) return capital;
  }
  return character;
}

std::string toUpper(std::string_view text) {
  return changed(text, appendUpper);
}

std::string toLower(std::string_view text) {
  return changed(text, [](std::string& result, char32_t character) { append(result, toLower(character)); });
}

std::string capitalized(std::string_view text) {
  const std::string_view first = head(text, 1);
  return toUpper(first) += text.substr(first.size());
}

bool equalsIgnoreCase(std::string_view left, std::string_view right) {
  std::size_t leftPosition = 0, rightPosition = 0;
  while (leftPosition < left.size() && rightPosition < right.size())
    if (toLower(nextCharacter(left, leftPosition)) != toLower(nextCharacter(right, rightPosition)))
      return false;
  return leftPosition == left.size() && rightPosition == right.size();
}

}  // namespace ravelo::Text
