/*
 * Reads JSON more forgivingly than the strict reader and passes writing on to it. parse tries the
 * strict way first and starts a LenientParser only if that gives a missing value. The lenient one
 * also takes comments, hexadecimal numbers, raw control characters in texts and unknown escapes,
 * and it does not look at what follows the first value. It descends recursively over an index into
 * the text, passes finished values through a stack and hands false upwards from the first failure.
 */
#include "base/JsonUtil.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/Text.h"
#include "base/ValueBuilder.h"

namespace ravelo::JsonUtil {

namespace {

constexpr char END = '\0';

int hexadecimalDigit(char character) {
  if (character >= '0' && character <= '9') return character - '0';
  // Setting this bit turns A to F into a to f. The end mark gives -1, so loops over digits stop by
  // themselves at the end of the text.
  const char letter = static_cast<char>(character | 0x20);
  return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

class LenientParser {
 public:
  explicit LenientParser(std::string_view text) : _text(text) {}

  Value parse(Json::Error* error) {
    if (error) *error = {};
    const bool isShort = _text.size() <= Json::Limits().size || fail("Text too long");
    if (isShort && skipBlanks() && value(0)) return _values.pop();
    if (error) *error = std::move(_error);
    return {};
  }

 private:
  bool isAtEnd() const { return _at >= _text.size(); }
  // A text may hold the character 0 too: it is a blank, so nobody takes it for the end.
  char character() const { return isAtEnd() ? END : _text[_at]; }

  bool value(int depth) {
    switch (const char first = character()) {
      case '{':
        return map(depth + 1);
      case '[':
        return list(depth + 1);
      case '"': {
        std::string read;
        if (!text(read)) return false;
        _values.push(read);
        return true;
      }
      default:
        return first == '-' || (first >= '0' && first <= '9') ? number() : word();
    }
  }

  bool map(int depth) {
    if (!opens(depth)) return false;
    Value made = Value::map();
    ++_at;
    if (!skipBlanks()) return false;
    if (character() != '}') {
      do {
        std::string key;
        if (!skipBlanks()) return false;
        if (character() != '"') return fail("Bad String");
        if (!text(key) || !skipBlanks()) return false;
        if (character() != ':') return fail("Bad Object");
        ++_at;
        if (!skipBlanks() || !value(depth) || !skipBlanks()) return false;
        // The value is taken off the stack at once, so unlike a list a map needs no starting point
        // there.
        made.set(key, _values.pop());
      } while (takesComma());
      if (character() != '}') return fail("Bad Object");
    }
    ++_at;
    _values.push(std::move(made));
    return true;
  }

  bool list(int depth) {
    if (!opens(depth)) return false;
    const std::size_t from = _values.size();
    ++_at;
    if (!skipBlanks()) return false;
    if (character() != ']') {
      do {
        if (!skipBlanks() || !value(depth) || !skipBlanks()) return false;
      } while (takesComma());
      if (character() != ']') return fail("Bad Array");
    }
    ++_at;
    _values.push(ValueBuilder::list(_values, from));
    return true;
  }

  // Leaves _at on the bracket; the callers step over it themselves. The limits are the default
  // ones of the strict reader.
  bool opens(int depth) {
    if (depth > Json::Limits().depth) return fail("Nested too deeply");
    return ++_containers <= ValueBuilder::MOST_CONTAINERS || fail("Too many lists and maps");
  }

  bool takesComma() {
    if (character() != ',') return false;
    ++_at;
    return true;
  }

  bool text(std::string& read) {
    // Each round ends with a step, so the branches must stop on the last character they used, not
    // behind it. The end is tested with isAtEnd because a character 0 may be part of the text.
    for (++_at; !isAtEnd(); ++_at) {
      if (character() == '"') {
        ++_at;
        if (!Text::isValid(read)) read = Text::repaired(read);
        return true;
      }
      if (character() != '\\') {
        read += character();
        continue;
      }
      ++_at;
      if (isAtEnd()) break;
      constexpr std::string_view LETTERS = "bfnrt";
      constexpr std::string_view MEANINGS = "\b\f\n\r\t";
      // A character that is not in LETTERS stands for itself. This covers the quotation mark, the
      // backslash and the slash, and also makes \q a plain q.
      const std::size_t letter = LETTERS.find(character());
      if (character() == 'u')
        unit(read);
      else
        read += letter == std::string_view::npos ? character() : MEANINGS[letter];
    }
    return fail("Bad String");
  }

  // Ends on the last character that belongs to the escape. A wrong digit drops the escape and itself.
  void unit(std::string& read) {
    char32_t value = 0;
    for (int digit = 0; digit < 4; ++digit) {
      ++_at;
      const int digitValue = hexadecimalDigit(character());
      if (digitValue < 0) return;
      value = value * 16 + static_cast<char32_t>(digitValue);
    }
    // The two halves of a character beyond 0xffff come as two escapes.
    if (value >= 0xdc00 && value < 0xe000 && _half != 0 && read.size() == _halfEnd) {
      read.resize(_halfEnd - 3);
      value = 0x10000 + ((_half - 0xd800) << 10) + (value - 0xdc00);
    }
    Text::append(read, value);
    _half = value >= 0xd800 && value < 0xdc00 ? value : 0;
    _halfEnd = read.size();
  }

  bool number() {
    const bool isNegative = character() == '-';
    if (isNegative) ++_at;
    double read = 0;
    if (character() == '0' && _at + 1 < _text.size() && (_text[_at + 1] | 0x20) == 'x') {
      _at += 2;
      if (hexadecimalDigit(character()) < 0) return fail("mal formed Hexadecimal");
      // 0x1F gives 1 * 16 + 15 = 31. Adding up in a double cannot wrap around; far too many digits
      // end in infinity, which is refused below.
      for (; hexadecimalDigit(character()) >= 0; ++_at)
        read = read * 16 + hexadecimalDigit(character());
    } else {
      const std::size_t from = _at;
      const auto skipDigits = [this] {
        while (character() >= '0' && character() <= '9')
          ++_at;
      };
      skipDigits();
      if (character() == '.') {
        ++_at;
        skipDigits();
      }
      const std::string_view digits = _text.substr(from, _at - from);
      // A lone minus sign has no digits and becomes NaN, so the test below refuses it together
      // with infinite numbers.
      read = digits.empty() ? std::nan("") : Text::toNumber(digits);
    }
    if (!std::isfinite(read)) return fail("Bad Number");
    _values.push(isNegative ? -read : read);
    return true;
  }

  bool word() {
    const std::pair<std::string_view, Value> words[] = {{"true", true}, {"false", false}, {"null", nullptr}};
    for (const auto& [word, meaning] : words) {
      if (word[0] != character()) continue;
      for (char expected : word) {
        if (character() != expected) return fail("Syntax Error");
        ++_at;
      }
      _values.push(meaning);
      return true;
    }
    return fail("Syntax Error");
  }

  // Also comments. False if one of them is wrong.
  bool skipBlanks() {
    while (!isAtEnd()) {
      // Without the cast, bytes from 128 on could be negative where char is signed, and would pass
      // for blanks.
      if (static_cast<unsigned char>(character()) <= 32) {
        ++_at;
        continue;
      }
      if (character() != '/') return true;
      ++_at;
      const char kind = character();
      if (kind == '/') {
        _at = std::min(_text.find_first_of("\r\n", _at), _text.size());
      } else if (kind == '*') {
        const std::size_t end = _text.find("*/", _at + 1);
        if (end == std::string_view::npos) {
          _at = _text.size();
          return fail("Unterminated Comment");
        }
        _at = end + 2;
      } else {
        return fail("Syntax Error");
      }
    }
    return true;
  }

  bool fail(std::string_view message) {
    _error = {std::string(message), std::min(_at, _text.size())};
    return false;
  }

  const std::string_view _text;
  std::size_t _at = 0;
  ValueStack _values;
  std::size_t _containers = 0;
  Json::Error _error;
  char32_t _half = 0;        // the first half of a character, if one was read last
  std::size_t _halfEnd = 0;  // and where it ends
};

}  // namespace

Value parse(std::string_view text, Json::Error* error) {
  // A null in the text is a value and not a missing one, so only a failed reading leads to the
  // second attempt. If that fails too, the caller sees the lenient reader's error; the strict one
  // is not asked for its own.
  Value value = Json::parse(text);
  if (value.isMissing()) return iParse(text, error);
  if (error) *error = {};
  return value;
}

std::string stringify(const Value& value) {
  return Json::write(value);
}

Value iParse(std::string_view text, Json::Error* error) {
  return LenientParser(text).parse(error);
}

}  // namespace ravelo::JsonUtil
