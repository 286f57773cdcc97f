#include <charconv>
#include <cmath>
#include <cstring>
#include <utility>

#include "base/Base64.h"
#include "base/Json.h"
#include "base/Text.h"
#include "base/ValueBuilder.h"
#include "base/WideScan.h"

namespace ravelo::Json {

namespace {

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
      case Value::Kind::NATIVE:
        return add("null");
    }
  }

  void list(const Value& value, const Level* outer) {
    const Level level = enter(value, outer);
    if (!level.container) return add("null");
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
    for (const Level* level = outer; level; level = level->outer)
      if (level->container == container) return {nullptr, outer, depth};
    return {container, outer, depth};
  }

  void pretty(const Value& value, const Level* outer) {
    constexpr std::size_t COLUMNS = 100;
    const std::size_t indent = outer ? static_cast<std::size_t>(outer->depth) * 2 : 0;
    const Limits line{_limits.depth, COLUMNS - std::min(indent, COLUMNS / 2)};
    const std::string short_ = Writer(line).write(value);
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
    add(std::string_view(newLine).substr(0, indent + 1));
    add(value.isList() ? ']' : '}');
  }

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

std::string write(const Value& value, const Limits& limits) {
  return Writer(limits).write(value);
}

std::string writePretty(const Value& value, const Limits& limits) {
  return Writer(limits).writePretty(value);
}

}  // namespace ravelo::Json
