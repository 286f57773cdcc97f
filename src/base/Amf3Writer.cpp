#include <bit>
#include <cmath>
#include <unordered_map>

#include "base/Amf3.h"
#include "base/Amf3Format.h"
#include "base/ValueBuilder.h"

namespace ravelo::Amf3 {

namespace {

constexpr std::uint32_t LARGEST_INTEGER = 0x1fffffff;

class Writer {
 public:
  std::optional<std::string> write(const Value& value) {
    this->value(value, 0);
    if (_isTooLarge) return std::nullopt;
    return std::move(_bytes);
  }

 private:
  void value(const Value& value, int depth) {
    switch (value.kind()) {
      case Value::Kind::MISSING:
        return add(UNDEFINED);
      case Value::Kind::NONE:
      case Value::Kind::NATIVE:
        return add(NONE);
      case Value::Kind::FLAG:
        return add(value.toFlag() ? YES : NO);
      case Value::Kind::NUMBER:
        return number(value.toNumber());
      case Value::Kind::TEXT:
        add(STRING);
        return text(value.text());
      case Value::Kind::BYTES:
        add(BYTES);
        ++_objects;
        integer(value.text().size() * 2 + 1);
        _bytes += value.text();
        return;
      case Value::Kind::DATE:
        add(DATE);
        ++_objects;
        integer(1);
        return real(value.dateMilliseconds());
      case Value::Kind::LIST:
      case Value::Kind::MAP:
        return container(value, depth + 1);
    }
  }

  void container(const Value& value, int depth) {
    add(value.isList() ? LIST : OBJECT);
    if (ValueBuilder::isShared(value)) {
      const auto [known, isNew] = _shared.emplace(ValueBuilder::identity(value), _objects);
      if (!isNew) return integer(known->second * 2);
    }
    ++_objects;
    if (depth > DEEPEST) _isTooLarge = true;
    if (_isTooLarge) return;
    if (value.isList())
      list(value, depth);
    else
      map(value, depth);
  }

  void list(const Value& value, int depth) {
    integer(value.size() * 2 + 1);
    namedValues(value, depth);
    for (const Value& item : value.items())
      this->value(item, depth);
  }

  void map(const Value& value, int depth) {
    const std::string_view className = value.className();
    if (value.contains("")) {
      // An empty name ends an object, but may stand in the description of its class.
      constexpr std::uint32_t WITH_ONE_MEMBER = 3 + 8 + 16;
      integer(WITH_ONE_MEMBER);
      text(className);
      text("");
      ++_classes;
      this->value(value[""], depth);
    } else {
      classOf(className);
    }
    namedValues(value, depth);
  }

  void classOf(std::string_view name) {
    const auto [known, isNew] = _classNumbers.emplace(name, _classes);
    if (!isNew) return integer(known->second * 4 + 1);
    constexpr std::uint32_t DYNAMIC = 3 + 8;
    integer(DYNAMIC);
    text(name);
    ++_classes;
  }

  void namedValues(const Value& value, int depth) {
    const bool hasClass = !value.className().empty();
    for (const Value::Entry& entry : value.entries()) {
      if (entry.key.empty() || (hasClass && entry.key == CLASS_NAME)) continue;
      text(entry.key);
      this->value(entry.value, depth);
    }
    text("");
  }

  void number(double number) {
    constexpr double LOWEST = -268435456, HIGHEST = 268435455;
    const bool isInteger = number >= LOWEST && number <= HIGHEST && number == std::trunc(number) &&
                           !(number == 0 && std::signbit(number));
    if (isInteger) {
      add(INTEGER);
      integer(static_cast<std::uint32_t>(static_cast<std::int32_t>(number)) & LARGEST_INTEGER);
    } else {
      add(DOUBLE);
      real(number);
    }
  }

  void text(std::string_view text) {
    if (text.empty()) return integer(1);
    const auto [known, isNew] = _texts.emplace(text, _texts.size());
    if (!isNew) return integer(known->second * 2);
    integer(text.size() * 2 + 1);
    _bytes += text;
  }

  void integer(std::size_t number) {
    if (number > LARGEST_INTEGER) {
      _isTooLarge = true;
      return;
    }
    const auto byte = [this](std::size_t bits) { _bytes += static_cast<char>(bits); };
    if (number >= 0x200000) {
      byte(number >> 22 | 0x80);
      byte((number >> 15 & 0x7f) | 0x80);
      byte((number >> 8 & 0x7f) | 0x80);
      return byte(number & 0xff);
    }
    if (number >= 0x4000) byte(number >> 14 | 0x80);
    if (number >= 0x80) byte((number >> 7 & 0x7f) | 0x80);
    byte(number & 0x7f);
  }

  void real(double number) {
    const auto bits = std::bit_cast<std::uint64_t>(number);
    for (int shift = 56; shift >= 0; shift -= 8)
      _bytes += static_cast<char>(bits >> shift);
  }

  void add(Marker marker) { _bytes += static_cast<char>(marker); }

  struct Hash {
    std::size_t operator()(std::string_view text) const { return ValueBuilder::hash(text); }
  };

  std::string _bytes;
  bool _isTooLarge = false;
  // The numbers of what has been written.
  std::unordered_map<std::string_view, std::size_t, Hash> _texts;
  std::unordered_map<std::string_view, std::size_t, Hash> _classNumbers;
  std::unordered_map<const void*, std::size_t> _shared;
  std::size_t _objects = 0;
  std::size_t _classes = 0;
};

}  // namespace

std::optional<std::string> write(const Value& value) {
  return Writer().write(value);
}

}  // namespace ravelo::Amf3
