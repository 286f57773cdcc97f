/*
 * Turns JSON text into values and values into JSON text. Reading is a recursive descent: value
 * picks a method by one character, each finished piece lands on a shared stack, and list and map
 * build their container from the part of the stack above their start. The first failure records a
 * message and position, and false travels up to parse, which returns a missing value. Writing
 * walks the value from the outside in, with a chain of Levels that shows depth and cycles, and
 * gathers its output in a small buffer. Once the text is too long the walk stops and the result is
 * empty.
 */
#include "base/Json.h"

#include <charconv>
#include <cmath>
#include <deque>
#include <vector>

#include "base/Base64.h"
#include "base/Text.h"
#include "base/ValueBuilder.h"
#include "base/WideScan.h"

namespace ravelo::Json {

namespace {

bool isDigit(char character) {
  return character >= '0' && character <= '9';
}

class Parser {
 public:
  Parser(std::string_view text, const Limits& limits)
      : _begin(text.data()), _at(_begin), _end(_begin + text.size()), _limits(limits), _values(text.size()) {}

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
      default:
        return number();
    }
  }

  bool list(int depth) {
    if (!opens(depth)) return false;
    // Whatever is pushed from here on belongs to this list. For [1,[2,3]] the outer list notes the
    // size before 1 and the inner one the size after it, so the inner list is built from 2 and 3
    // only.
    const std::size_t from = _values.size();
    if (skipBlanks() && *_at == ']') {
      ++_at;
    } else {
      do {
        if (!value(depth)) return false;
      } while (goesOn(']'));
      // goesOn says no after the closing bracket as well as on an error, so the message tells the
      // two apart. This relies on fail never being given an empty message.
      if (_error.message.size()) return false;
    }
    _values.push(ValueBuilder::list(_values, from));
    return true;
  }

  bool map(int depth) {
    if (!opens(depth)) return false;
    const std::size_t from = _values.size();
    const std::size_t fromKey = _keys.size();
    if (skipBlanks() && *_at == '}') {
      ++_at;
    } else {
      do {
        if (!skipBlanks()) return fail("Unexpected end of text");
        if (*_at != '"') return fail("Expected a key in quotation marks");
        std::string_view key;
        if (!characters(key)) return false;
        // The next text to be decoded overwrites _decoded, and that may be the value of this very
        // entry. A decoded key therefore moves to storage of its own before a view of it is kept;
        // a key found in the source needs no copy.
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

  // Expects _at on the opening bracket. The outermost container has depth 1, so a limit of 1
  // accepts [1] and refuses [[1]]. _containers counts the lists and maps of the whole text, closed
  // ones included. Both checks come before the step, so an error points at the bracket.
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
    _values.push(ValueBuilder::text(read, _values));
    return true;
  }

  bool word(std::string_view expected, const Value& meaning) {
    if (!std::string_view(_at, static_cast<std::size_t>(_end - _at)).starts_with(expected))
      return fail("Unexpected character");
    _at += expected.size();
    _values.push(meaning);
    return true;
  }

  // Checks the grammar while gathering the digits as one whole number without the dot. For 12.50,
  // digits is 1250, count is 4 and exponent is -2, and the quick way gives 1250 / 100 = 12.5. In a
  // long number digits may wrap around, which is why count is kept.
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
    // Nineteen digits fit into 64 bits, and a double holds whole numbers up to 2^53 exactly. At
    // least one digit stands before the dot, so at most 18 follow it and the index stays inside
    // POWERS.
    if (isPlain && count <= 19 && digits <= std::uint64_t{1} << 53) {
      const double read = static_cast<double>(digits) / POWERS[-exponent];
      _values.push(isNegative ? -read : read);
      return true;
    }
    double read = 0;
    // from_chars reports too large and too small with the same code and leaves read as it was. The
    // number is then read again by toNumber, and only an infinite result is refused.
    if (std::from_chars(from, _at, read).ec == std::errc::result_out_of_range)
      read = ravelo::Text::toNumber({from, static_cast<std::size_t>(_at - from)});
    if (std::isinf(read)) return fail("Number too large");
    _values.push(read);
    return true;
  }

  // What stands between quotation marks: a part of the source where possible, else the decoded copy.
  bool characters(std::string_view& read) {
    // Steps over the opening quotation mark. If the scan stops at the closing mark, a view of the
    // source will do; an escape on the way forces a copy, which decode completes.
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
    _decoded = ravelo::Text::repaired(read);
    read = _decoded;
    return true;
  }
  bool isDecoded(std::string_view read) const { return read.data() == _decoded.data(); }

  bool decode() {
    while (_at != _end) {
      if (*_at == '"') {
        ++_at;
        return true;
      }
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
    _error = {std::string(message), static_cast<std::size_t>(_at - _begin)};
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
  std::deque<std::string> _decodedKeys;
  std::size_t _containers = 0;
};

class Writer {
 public:
  explicit Writer(const Limits& limits) : _limits(limits) {}

  std::string write(const Value& value) {
    this->value(value, nullptr);
    return finish();
  }

  std::string writePretty(const Value& value) {
    pretty(value, nullptr);
    return finish();
  }

 private:
  // The lists and maps around the one being written.
  struct Level {
    const void* container;
    const Level* outer;
    int depth;
  };

  // The limit is only tested when the buffer is emptied, so the last flush must come before
  // _isTooLong is read.
  std::string finish() {
    flush();
    return _isTooLong ? std::string() : std::move(_text);
  }

  void value(const Value& value, const Level* outer) {
    switch (value.kind()) {
      case Value::Kind::FLAG:
        return add(value.toFlag() ? std::string_view("true") : std::string_view("false"));
      case Value::Kind::NUMBER:
        return number(value.toNumber());
      case Value::Kind::TEXT:
        return text(value.text());
      case Value::Kind::BYTES:
        return text(Base64::encode(value.text()));
      case Value::Kind::DATE:
        return text(value.toText());
      case Value::Kind::LIST:
        return list(value, outer);
      case Value::Kind::MAP:
        return map(value, outer);
      case Value::Kind::MISSING:
      case Value::Kind::NONE:
      // A missing value gets here from a list or as the outermost value. In a list it has to leave
      // a null, or the items after it would move up.
      case Value::Kind::NATIVE:
        return add("null");
    }
  }

  void list(const Value& value, const Level* outer) {
    const Level level = enter(value, outer);
    if (!level.container) return add("null");
    // Holds the character due ahead of the next item: the bracket for the first, a comma from then
    // on. If the bracket is still there after the loop, the list was empty and it has yet to be
    // written.
    char before = '[';
    for (const Value& item : value.items()) {
      add(std::exchange(before, ','));
      this->value(item, &level);
      if (_isTooLong) return;
    }
    if (before == '[') add('[');
    add(']');
  }

  void map(const Value& value, const Level* outer) {
    const Level level = enter(value, outer);
    if (!level.container) return add("null");
    char before = '{';
    for (const Value::Entry& entry : value.entries()) {
      // Skipped ahead of the exchange, so a missing first entry leaves no stray comma, and a map
      // of nothing but missing entries is written as {}.
      if (entry.value.isMissing()) continue;
      add(std::exchange(before, ','));
      text(entry.key);
      add(':');
      this->value(entry.value, &level);
      if (_isTooLong) return;
    }
    if (before == '{') add('{');
    add('}');
  }

  // No container if the value is already being written further out, or too far in.
  Level enter(const Value& value, const Level* outer) const {
    const void* container = ValueBuilder::identity(value);
    const int depth = outer ? outer->depth + 1 : 1;
    if (depth > _limits.depth) return {nullptr, outer, depth};
    // Compares only with the containers around this one: a list inside itself is found, while the
    // same list standing twice side by side is written twice.
    for (const Level* level = outer; level; level = level->outer)
      if (level->container == container) return {nullptr, outer, depth};
    return {container, outer, depth};
  }

  // First tries the whole value on one line, using a second Writer whose size limit is the width
  // that is left. If that fails, a list or map is broken up and each entry goes through the same
  // trial one level further in.
  void pretty(const Value& value, const Level* outer) {
    constexpr std::size_t COLUMNS = 100;
    const std::size_t indent = outer ? static_cast<std::size_t>(outer->depth) * 2 : 0;
    // With an outer depth of 3 the indent is 6 and 94 bytes are left. From an indent of 50 on, the
    // width stays at 50.
    const Limits line{_limits.depth, COLUMNS - std::min(indent, COLUMNS / 2)};
    const std::string short_ = Writer(line).write(value);
    // Empty can only mean too long, since even an empty list takes two characters. A long text
    // cannot be broken up, so it is then written whole.
    if (!short_.empty()) return add(short_);
    if (!value.isList() && !value.isMap()) return this->value(value, outer);

    const Level level = enter(value, outer);
    if (!level.container) return add("null");
    const std::string newLine = "\n" + std::string(indent + 2, ' ');
    char before = value.isList() ? '[' : '{';
    const auto begin = [&] {
      add(std::exchange(before, ','));
      add(newLine);
    };
    if (value.isList())
      for (const Value& item : value.items()) {
        begin();
        pretty(item, &level);
        if (_isTooLong) return;
      }
    else
      for (const Value::Entry& entry : value.entries()) {
        if (entry.value.isMissing()) continue;
        begin();
        text(entry.key);
        add(": ");
        pretty(entry.value, &level);
        if (_isTooLong) return;
      }
    // newLine holds two spaces more than the closing bracket needs; without them it lines up with
    // the start of the line that opened the container.
    add(std::string_view(newLine).substr(0, indent + 1));
    add(value.isList() ? ']' : '}');
  }

  // Whole numbers below 1e15 are written as integers, so 3.0 gives 3 and -0 gives 0. Anything
  // larger is replaced by 0 before the cast, which would be undefined beyond the range of the
  // integer; 0 then differs from number, and fromNumber takes over.
  void number(double number) {
    if (!std::isfinite(number)) return add("null");
    const auto whole = static_cast<std::int64_t>(std::abs(number) < 1e15 ? number : 0);
    if (static_cast<double>(whole) != number) return add(ravelo::Text::fromNumber(number));
    makeRoom(24);
    _used = static_cast<std::size_t>(std::to_chars(_part + _used, _part + sizeof _part, whole).ptr - _part);
  }

  void text(std::string_view text) {
    const char* at = text.data();
    const char* const end = at + text.size();
    if (!WideScan::isAscii(at, end) && !ravelo::Text::isValid(text))
      return this->text(ravelo::Text::repaired(text));
    add('"');
    while (true) {
      const char* const special = WideScan::findSpecial(at, end);
      add({at, static_cast<std::size_t>(special - at)});
      if (special == end) break;
      escape(*special);
      at = special + 1;
    }
    add('"');
  }

  void escape(char character) {
    constexpr std::string_view CHARACTERS = "\"\\\b\f\n\r\t";
    constexpr std::string_view LETTERS = "\"\\bfnrt";
    constexpr std::string_view DIGITS = "0123456789abcdef";
    const std::size_t known = CHARACTERS.find(character);
    if (known != std::string_view::npos) {
      add('\\');
      add(LETTERS[known]);
    } else {
      add("\\u00");
      add(DIGITS[static_cast<std::size_t>(character) >> 4]);
      add(DIGITS[character & 15]);
    }
  }

  // Small pieces gather in one buffer before they join the text.
  void add(char character) {
    makeRoom(1);
    _part[_used++] = character;
  }
  void add(std::string_view piece) {
    // A piece of more than 512 bytes skips the buffer, but only after a flush, or it would
    // overtake what was gathered before it. Smaller pieces have room in the 2048 bytes after one
    // flush at the latest.
    if (piece.size() > sizeof _part / 4) {
      flush();
      _text += piece;
      return;
    }
    makeRoom(piece.size());
    std::memcpy(_part + _used, piece.data(), piece.size());
    _used += piece.size();
  }
  void makeRoom(std::size_t size) {
    if (sizeof _part - _used < size) flush();
  }
  void flush() {
    _text.append(_part, std::exchange(_used, 0));
    if (_text.size() > _limits.size) _isTooLong = true;
  }

  const Limits& _limits;
  std::string _text;
  bool _isTooLong = false;
  std::size_t _used = 0;
  char _part[2048];
};

}  // namespace

Value parse(std::string_view text, Error* error, const Limits& limits) {
  return Parser(text, limits).parse(error);
}

std::string write(const Value& value, const Limits& limits) {
  return Writer(limits).write(value);
}

std::string writePretty(const Value& value, const Limits& limits) {
  return Writer(limits).writePretty(value);
}

}  // namespace ravelo::Json
