#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace ravelo {

// A text that is being written: what it says, where the cursor stands and what is selected.
//
// Places count bytes of the text. They lie between characters as one sees them: an accent or a skin colour
// belongs to what stands before it.
class TextEditor {
 public:
  explicit TextEditor(bool hasLines) : _hasLines(hasLines) {}

  const std::string& text() const { return _text; }
  void setText(std::string_view text);  // the cursor goes behind it
  // How many characters it may have; 0: any number.
  void setLimit(std::size_t characters) { _limit = characters; }

  std::size_t cursor() const { return _cursor; }
  std::size_t selectionBegin() const;
  std::size_t selectionEnd() const;
  bool hasSelection() const { return _cursor != _anchor; }
  std::string selected() const;

  // `selects`: what lies between the old place and the new one is selected too.
  void moveTo(std::size_t place, bool selects = false);
  std::size_t before(std::size_t place) const;
  std::size_t after(std::size_t place) const;
  std::size_t wordBefore(std::size_t place) const;
  std::size_t wordAfter(std::size_t place) const;

  // In place of what is selected. What is too long is left out; in a single line, line breaks become blanks.
  void write(std::string_view text);
  // What is selected, or what lies between the cursor and a place.
  void eraseTo(std::size_t place);

 private:
  std::string cleaned(std::string_view text) const;

  std::string _text;
  std::size_t _cursor = 0, _anchor = 0, _limit = 0;
  bool _hasLines;
};

}  // namespace ravelo
