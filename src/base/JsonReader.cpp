/*
 * Reads JSON text strictly, in one pass from front to back, and reports message, byte offset and
 * line when it cannot. Methods for the kinds of value call each other recursively and share the
 * position, a stack of finished values and a list of pending keys. Texts and keys are views into
 * the source unless escapes or repairs force a decoded copy. Nothing is retried: the first failure
 * ends the reading, and the caller gets a missing value.
 */
#include <algorithm>
#include <charconv>
#include <cmath>
#include <deque>
#include <vector>

#include "base/Json.h"
#include "base/Text.h"
#include "base/ValueBuilder.h"
#include "base/WideScan.h"

namespace ravelo::Json {

namespace {

bool isDigit(char character) {
  return character >= '0' && character <= '9';
}

// Serves for one text, as neither the position nor the stacks are reset. number, characters, opens
// and escape read or step over *_at at once, so whoever calls them must have made sure that it is
// not _end.
class Parser {
 public:
  Parser(std::string_view text, const Limits& limits)
      : _begin(text.data()), _at(_begin), _end(_begin + text.size()), _limits(limits) {}

  Value parse(Error* error) {
    bool isRead = static_cast<std::size_t>(_end - _begin) <= _limits.size || fail("Text too long");
    isRead = isRead && value(0);
    if (isRead && !skipBlanks()) {
      if (error) *error = {};
      return _values.pop();
    }
    if (isRead) fail("Unexpected text after the value");
    if (error) *error = _error;
    return {};
  }

 private:
  // Each reads one thing, leaves it on top of the values and says whether that went well.
  bool value(int depth) {
    if (!skipBlanks()) return fail("Unexpected end of text");
    switch (*_at) {
      case '{':
        return map(depth + 1);
      case '[':
        return list(depth + 1);
      case '"':
        return text();
      case 't':
        return word("true", true);
      case 'f':
        return word("false", false);
      case 'n':
        return word("null", nullptr);
      // A stray character lands here too and is refused by number. That is how [1,] fails: after
      // the comma a value is due, and ] is not a digit.
      default:
        return number();
    }
  }

  bool list(int depth) {
    if (!opens(depth)) return false;
    const std::size_t from = _values.size();
    if (skipBlanks() && *_at == ']') {
      ++_at;
    } else {
      do {
        if (!value(depth)) return false;
      } while (goesOn(']'));
      if (_error.message.size()) return false;
    }
    _values.push(ValueBuilder::list(_values, from));
    return true;
  }

  bool map(int depth) {
    if (!opens(depth)) return false;
    const std::size_t from = _values.size();
    // Inner maps put their keys into the same vector and cut them off again when they close. At
    // the end of this map only its own keys stand from here on, one for each value pushed since
    // from.
    const std::size_t fromKey = _keys.size();
    if (skipBlanks() && *_at == '}') {
      ++_at;
    } else {
      do {
        if (!skipBlanks()) return fail("Unexpected end of text");
        if (*_at != '"') return fail("Expected a key in quotation marks");
        std::string_view key;
        if (!characters(key)) return false;
        if (isDecoded(key)) key = _decodedKeys.emplace_back(key);
        _keys.push_back(key);
        if (!skipBlanks()) return fail("Unexpected end of text");
        if (*_at != ':') return fail("Expected a colon");
        ++_at;
        if (!value(depth)) return false;
      } while (goesOn('}'));
      if (_error.message.size()) return false;
    }
    _values.push(ValueBuilder::map(std::span(_keys).subspan(fromKey), _values, from));
    _keys.resize(fromKey);
    return true;
  }

  bool opens(int depth) {
    if (depth > _limits.depth) return fail("Nested too deeply");
    if (++_containers > ValueBuilder::MOST_CONTAINERS) return fail("Too many lists and maps");
    ++_at;
    return true;
  }

  // Past a comma: yes. Past the closing bracket or on an error: no.
  bool goesOn(char closing) {
    if (!skipBlanks()) return fail("Unexpected end of text");
    if (*_at == ',') {
      ++_at;
      return true;
    }
    if (*_at != closing) return fail(closing == ']' ? "Expected a comma or ]" : "Expected a comma or }");
    ++_at;
    return false;
  }

  bool text() {
    std::string_view read;
    if (!characters(read)) return false;
    _values.push(read);
    return true;
  }

  // Looks at no more than the expected letters. In truex the word is read, and the x is refused
  // afterwards, as text after the value or for want of a comma.
  bool word(std::string_view expected, const Value& meaning) {
    if (!std::string_view(_at, static_cast<std::size_t>(_end - _at)).starts_with(expected))
      return fail("Unexpected character");
    _at += expected.size();
    _values.push(meaning);
    return true;
  }

  // Sign, digits, fraction and exponent are checked here by hand, because from_chars would also
  // accept forms that JSON forbids, such as 01 or a dot without digits after it.
  bool number() {
    const char* const from = _at;
    const bool isNegative = *_at == '-';
    if (isNegative) ++_at;
    if (_at == _end) return fail("Unexpected end of text");
    if (!isDigit(*_at)) return fail("Unexpected character");
    std::uint64_t digits = 0;
    const char* const firstDigit = _at;
    const auto takeDigits = [&] {
      for (; _at != _end && isDigit(*_at); ++_at)
        digits = digits * 10 + static_cast<std::uint64_t>(*_at - '0');
    };
    takeDigits();
    if (*firstDigit == '0' && _at - firstDigit > 1) return fail("Unexpected leading zero");
    std::ptrdiff_t count = _at - firstDigit;
    std::ptrdiff_t exponent = 0;
    if (_at != _end && *_at == '.') {
      const char* const fraction = ++_at;
      takeDigits();
      if (_at == fraction) return fail("Expected a digit");
      exponent = fraction - _at;
      count -= exponent;
    }
    bool isPlain = true;
    if (_at != _end && (*_at == 'e' || *_at == 'E')) {
      ++_at;
      if (_at != _end && (*_at == '+' || *_at == '-')) ++_at;
      if (_at == _end || !isDigit(*_at)) return fail("Expected a digit");
      while (_at != _end && isDigit(*_at))
        ++_at;
      isPlain = false;
    }

    // Both numbers are exact, so their quotient is the nearest to what was written.
    constexpr double POWERS[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9,  1e10, 1e11,
                                 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
    // 0.001 has count 4, digits 1 and exponent -3, hence 1 / 1000. With an exponent part, or with
    // more digits than a double holds exactly, from_chars does the rounding instead.
    if (isPlain && count <= 19 && digits <= std::uint64_t{1} << 53) {
      const double read = static_cast<double>(digits) / POWERS[-exponent];
      _values.push(isNegative ? -read : read);
      return true;
    }
    double read = 0;
    if (std::from_chars(from, _at, read).ec == std::errc::result_out_of_range)
      read = ravelo::Text::toNumber({from, static_cast<std::size_t>(_at - from)});
    if (std::isinf(read)) return fail("Number too large");
    _values.push(read);
    return true;
  }

  // What stands between quotation marks: a part of the source where possible, else the decoded copy.
  bool characters(std::string_view& read) {
    const char* const from = ++_at;
    _at = WideScan::findSpecial(_at, _end);
    if (_at != _end && *_at == '"') {
      read = {from, static_cast<std::size_t>(_at - from)};
      ++_at;
    } else {
      _decoded.assign(from, _at);
      if (!decode()) return false;
      read = _decoded;
    }
    if (WideScan::isAscii(read.data(), read.data() + read.size()) || ravelo::Text::isValid(read)) return true;
    // read may be a view of _decoded itself. The repaired string is complete before the assignment
    // replaces the old one, and read must then be set anew.
    _decoded = ravelo::Text::repaired(read);
    read = _decoded;
    return true;
  }
  // Compares addresses, not characters: it asks whether the view lies in the buffer that the next
  // decoded text will overwrite.
  bool isDecoded(std::string_view read) const { return read.data() == _decoded.data(); }

  bool decode() {
    while (_at != _end) {
      if (*_at == '"') {
        ++_at;
        return true;
      }
      // The quotation mark and the end are ruled out by now, so anything but a backslash is a raw
      // control character, such as a line break inside a text.
      if (*_at != '\\') return fail("Control character in a text");
      ++_at;
      if (_at == _end) break;
      if (!escape()) return false;
      const char* const from = _at;
      _at = WideScan::findSpecial(_at, _end);
      _decoded.append(from, _at);
    }
    return fail("Unexpected end of text");
  }

  bool escape() {
    constexpr std::string_view LETTERS = "\"\\/bfnrt";
    constexpr std::string_view MEANINGS = "\"\\/\b\f\n\r\t";
    const std::size_t letter = LETTERS.find(*_at);
    if (letter != std::string_view::npos) {
      ++_at;
      _decoded += MEANINGS[letter];
      return true;
    }
    char32_t unit = 0;
    if (*_at != 'u' || !hexadecimal(_at + 1, unit)) return fail("Bad escape");
    _at += 5;
    char32_t second = 0;
    const bool isPair = unit >= 0xd800 && unit < 0xdc00 && _end - _at >= 6 && _at[0] == '\\' &&
                        _at[1] == 'u' && hexadecimal(_at + 2, second) && second >= 0xdc00 && second < 0xe000;
    if (isPair) {
      _at += 6;
      unit = 0x10000 + ((unit - 0xd800) << 10) + (second - 0xdc00);
    }
    ravelo::Text::append(_decoded, unit);
    return true;
  }

  bool hexadecimal(const char* from, char32_t& unit) const {
    if (_end - from < 4) return false;
    std::uint32_t read = 0;
    if (std::from_chars(from, from + 4, read, 16).ptr != from + 4) return false;
    unit = read;
    return true;
  }

  // False at the end of the text.
  bool skipBlanks() {
    while (_at != _end && (*_at == ' ' || *_at == '\n' || *_at == '\r' || *_at == '\t'))
      ++_at;
    return _at != _end;
  }

  bool fail(std::string_view message) {
    const auto line = static_cast<int>(std::count(_begin, _at, '\n')) + 1;
    _error = {std::string(message), static_cast<std::size_t>(_at - _begin), line};
    return false;
  }

  const char* const _begin;
  const char* _at;
  const char* const _end;
  const Limits& _limits;
  Error _error;
  ValueStack _values;
  std::vector<std::string_view> _keys;
  std::string _decoded;
  // Must be a deque: _keys holds views of these strings, and a growing vector would move short
  // strings together with their characters.
  std::deque<std::string> _decodedKeys;
  std::size_t _containers = 0;
};

}  // namespace

Value parse(std::string_view text, Error* error, const Limits& limits) {
  return Parser(text, limits).parse(error);
}

}  // namespace ravelo::Json
