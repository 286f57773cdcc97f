#include "platform/controls/TextEditor.h"

#include <algorithm>

#include "base/Text.h"

namespace ravelo {
namespace {

constexpr char32_t JOINER = 0x200D;

// Characters that change the one before them and can't be written alone.
bool isAttached(char32_t character) {
  constexpr std::pair<char32_t, char32_t> RANGES[] = {{0x0300, 0x036F},   {0x1AB0, 0x1AFF},  {0x1DC0, 0x1DFF},
                                                      {JOINER, JOINER},   {0x20D0, 0x20FF},  {0xFE00, 0xFE0F},
                                                      {0x1F3FB, 0x1F3FF}, {0xE0020, 0xE007F}};
  return std::ranges::any_of(
      RANGES, [=](const auto& range) { return character >= range.first && character <= range.second; });
}

bool isBlank(char character) {
  return character == ' ' || character == '\n';
}

}  // namespace

void TextEditor::setText(std::string_view text) {
  _text = cleaned(text);
  moveTo(_text.size());
}

std::size_t TextEditor::selectionBegin() const {
  return std::min(_cursor, _anchor);
}
std::size_t TextEditor::selectionEnd() const {
  return std::max(_cursor, _anchor);
}
std::string TextEditor::selected() const {
  return _text.substr(selectionBegin(), selectionEnd() - selectionBegin());
}

void TextEditor::moveTo(std::size_t place, bool selects) {
  _cursor = std::min(place, _text.size());
  if (!selects) _anchor = _cursor;
}

std::size_t TextEditor::after(std::size_t place) const {
  if (place >= _text.size()) return _text.size();
  char32_t last = Text::nextCharacter(_text, place);
  while (place < _text.size()) {
    std::size_t next = place;
    const char32_t character = Text::nextCharacter(_text, next);
    if (last != JOINER && !isAttached(character)) break;
    last = character;
    place = next;
  }
  return place;
}

std::size_t TextEditor::before(std::size_t place) const {
  // No character reaches over the end of a line.
  const std::size_t lineEnd = place > 1 ? _text.rfind('\n', place - 2) : _text.npos;
  std::size_t found = lineEnd == _text.npos ? 0 : lineEnd + 1;
  for (std::size_t next = found; next < place; next = after(next))
    found = next;
  return found;
}

std::size_t TextEditor::wordBefore(std::size_t place) const {
  while (place > 0 && isBlank(_text[place - 1]))
    --place;
  while (place > 0 && !isBlank(_text[place - 1]))
    --place;
  return place;
}

std::size_t TextEditor::wordAfter(std::size_t place) const {
  while (place < _text.size() && !isBlank(_text[place]))
    ++place;
  while (place < _text.size() && isBlank(_text[place]))
    ++place;
  return place;
}

void TextEditor::write(std::string_view text) {
  const std::size_t begin = selectionBegin();
  _text.erase(begin, selectionEnd() - begin);
  const std::string added = cleaned(text);
  const std::size_t length = Text::length(_text);
  const std::size_t room = _limit > length ? _limit - length : 0;
  const std::string_view fitting = _limit == 0 ? added : Text::head(added, room);
  _text.insert(begin, fitting);
  moveTo(begin + fitting.size());
}

void TextEditor::eraseTo(std::size_t place) {
  if (!hasSelection()) moveTo(place, true);
  write("");
}

std::string TextEditor::cleaned(std::string_view text) const {
  std::string cleaned = Text::repaired(text);
  std::erase(cleaned, '\r');
  for (char& character : cleaned)
    if (static_cast<unsigned char>(character) < ' ' && (character != '\n' || !_hasLines)) character = ' ';
  return cleaned;
}

}  // namespace ravelo
