#include <bit>
#include <deque>
#include <vector>

#include "base/Amf3.h"
#include "base/Amf3Format.h"
#include "base/Amf3Messages.h"
#include "base/Text.h"
#include "base/ValueBuilder.h"
#include "base/WideScan.h"

namespace ravelo::Amf3 {

namespace {

Value uuidText(const Value& bytes) {
  if (!bytes.isBytes() || bytes.text().size() != 16) return nullptr;
  constexpr std::string_view DIGITS = "0123456789ABCDEF";
  std::string text;
  for (char byte : bytes.text()) {
    if (text.size() == 8 || text.size() == 13 || text.size() == 18 || text.size() == 23) text += '-';
    text += DIGITS[static_cast<unsigned char>(byte) >> 4];
    text += DIGITS[byte & 15];
  }
  return text;
}

class Reader {
 public:
  explicit Reader(std::string_view bytes) : _begin(bytes.data()), _at(_begin), _end(_begin + bytes.size()) {}

  Result read() {
    Result result;
    result.isAmf3 = _at == _end || static_cast<unsigned char>(*_at) < AFTER_LAST;
    if (value(0))
      result.value = _values.pop();
    else
      result.error = std::move(_error);
    result.consumed = static_cast<std::size_t>(_at - _begin);
    return result;
  }

 private:
  struct KnownText {
    explicit KnownText(std::string_view read) : text(read) {}
    std::string_view text;
    Value value;  // made when something refers to the text as a value
  };
  struct KnownClass {
    std::string_view name;
    std::size_t firstMember;
    std::size_t members;
    bool isExternal;
    bool isDynamic;
  };
  struct KnownObject {
    explicit KnownObject(Marker opened) : marker(opened), isOpen(true) {}
    KnownObject(Value read, Marker kind) : value(std::move(read)), marker(kind), isOpen(false) {}

    // Missing while the object is open and nothing inside it has referred to it; borrowed once it is closed.
    Value value;
    Marker marker;
    bool isOpen;
  };

  // Each reads one thing and says whether that went well; values end up on top of the stack.
  bool value(int depth) {
    if (_at == _end) return endsEarly();
    const auto marker = static_cast<Marker>(*_at++);
    std::uint32_t number = 0;
    switch (marker) {
      case UNDEFINED:
        _values.push();
        return true;
      case NO:
      case YES:
        _values.push(marker == YES);
        return true;
      case INTEGER:
        if (!integer(number)) return false;
        // The highest of the 29 bits is the sign.
        _values.push(static_cast<std::int32_t>(number << 3) >> 3);
        return true;
      case DOUBLE:
        return real([](double read) { return Value(read); });
      case STRING:
        return textValue();
      case XML_DOCUMENT:
      case XML:
      case BYTES:
        return block(marker);
      case DATE:
        return date();
      case LIST:
        return list(depth + 1);
      case OBJECT:
        return object(depth + 1);
      case NONE:
      default:
        _values.push(nullptr);
        return true;
    }
  }

  bool integer(std::uint32_t& read) {
    read = 0;
    if (_at != _end && static_cast<unsigned char>(*_at) < 0x80) {
      read = static_cast<unsigned char>(*_at++);
      return true;
    }
    for (int byte = 0; byte < 4; ++byte) {
      if (_at == _end) return endsEarly();
      const std::uint32_t bits = static_cast<unsigned char>(*_at++);
      if (byte == 3) {
        read = read << 8 | bits;
        return true;
      }
      read = read << 7 | (bits & 0x7f);
      if (bits < 0x80) return true;
    }
    return true;
  }

  template <class Make>
  bool real(Make make) {
    if (_end - _at < 8) return endsEarly();
    std::uint64_t bits = 0;
    for (int byte = 0; byte < 8; ++byte)
      bits = bits << 8 | static_cast<unsigned char>(*_at++);
    _values.push(make(std::bit_cast<double>(bits)));
    return true;
  }

  bool bytes(std::size_t size, std::string_view& read) {
    if (static_cast<std::size_t>(_end - _at) < size) return endsEarly();
    read = {_at, size};
    _at += size;
    return true;
  }

  // A text that stands here, or the number of one read before.
  bool text(std::string_view& read, std::size_t& known) {
    std::uint32_t head = 0;
    if (!integer(head)) return false;
    known = head >> 1;
    if ((head & 1) == 0) {
      if (known >= _texts.size())
        return fail("AMF3::getStringReference - Error : Undefined string reference '", known);
      read = _texts[known].text;
      return true;
    }
    if (!bytes(head >> 1, read)) return false;
    if (!WideScan::isAscii(read.data(), read.data() + read.size()) && !Text::isValid(read))
      read = _repaired.emplace_back(Text::repaired(read));
    known = NEW;
    if (!read.empty()) _texts.emplace_back(read);
    return true;
  }
  bool text(std::string_view& read) {
    std::size_t known = 0;
    return text(read, known);
  }

  bool textValue() {
    std::string_view read;
    std::size_t known = 0;
    if (!text(read, known)) return false;
    if (known == NEW) {
      _values.push(read);
      return true;
    }
    Value& shared = _texts[known].value;
    if (shared.isMissing()) shared = read;
    _values.push(shared);
    return true;
  }

  bool key(std::string_view& read) {
    std::size_t known = 0;
    if (!text(read, known)) return false;
    return known == NEW || pays(read);
  }
  // Maps copy their keys. Long ones that are written once and used a million times would fill the memory.
  bool pays(std::string_view repeatedKey) {
    constexpr std::size_t SHORT = 16, FREE = 1 << 20, MOST_TIMES = 16;
    if (repeatedKey.size() < SHORT) return true;
    _copied += repeatedKey.size();
    const auto size = static_cast<std::size_t>(_end - _begin);
    return _copied <= FREE + size * MOST_TIMES || fail("Too many long keys");
  }

  // Whether the head of an object says that it was read before.
  static bool isReference(std::uint32_t head) { return (head & 1) == 0; }
  // Pushes that earlier object, or null unless it is of the expected kind. OBJECT takes any.
  bool reference(std::uint32_t head, Marker expected) {
    const std::size_t number = head >> 1;
    if (number >= _objects.size())
      return fail("AMF3::getObjectReference - Error : Undefined object reference '", number);
    KnownObject& known = _objects[number];
    if (expected != OBJECT && known.marker != expected) {
      _values.push(nullptr);
    } else if (known.isOpen) {
      // An object around the one being read. It must not be held by its own content.
      if (known.value.isMissing())
        known.value = ValueBuilder::open(known.marker == LIST ? Value::Kind::LIST : Value::Kind::MAP);
      _values.push(ValueBuilder::weak(known.value));
    } else {
      _values.push(ValueBuilder::owned(known.value));
    }
    return true;
  }

  bool block(Marker marker) {
    std::uint32_t head = 0;
    if (!integer(head)) return false;
    if (isReference(head)) return reference(head, marker);
    std::string_view content;
    if (!bytes(head >> 1, content)) return false;
    Value made = marker == BYTES          ? Value::bytes(content)
                 : Text::isValid(content) ? Value(content)
                                          : Value(Text::repaired(content));
    _objects.emplace_back(made, marker);
    _values.push(std::move(made));
    return true;
  }

  bool date() {
    std::uint32_t head = 0;
    if (!integer(head)) return false;
    if (isReference(head)) return reference(head, DATE);
    return real([this](double milliseconds) {
      _objects.emplace_back(Value::date(milliseconds), DATE);
      return _objects.back().value;
    });
  }

  bool list(int depth) {
    std::uint32_t head = 0;
    if (!integer(head)) return false;
    if (isReference(head)) return reference(head, LIST);
    const std::size_t number = open(LIST, depth);
    if (number == NEW) return false;
    const std::size_t from = _values.size();
    const std::size_t fromKey = _keys.size();
    if (!namedValues(depth)) return false;
    for (std::uint32_t left = head >> 1; left > 0; --left)
      if (!value(depth)) return false;
    close(number, from, fromKey);
    return true;
  }

  bool object(int depth) {
    std::uint32_t head = 0;
    if (!integer(head)) return false;
    if (isReference(head)) return reference(head, OBJECT);
    std::size_t classNumber = 0;
    if (!classOf(head, classNumber)) return false;
    const KnownClass kind = _classes[classNumber];
    const std::size_t number = open(OBJECT, depth);
    if (number == NEW) return false;
    const std::size_t from = _values.size();
    const std::size_t fromKey = _keys.size();

    if (kind.isExternal) {
      if (kind.name.starts_with("flex.")) {
        bool isInPlace = false;
        if (!message(kind.name, depth, isInPlace)) return false;
        if (isInPlace) return replace(number, kind.name);
      }
    } else {
      for (std::size_t member = 0; member < kind.members; ++member) {
        const std::string_view name = _members[kind.firstMember + member];
        if (!pays(name)) return false;
        _keys.push_back(name);
        if (!value(depth)) return false;
      }
      if (kind.isDynamic && !namedValues(depth)) return false;
    }
    if (!kind.name.empty()) field(CLASS_NAME, kind.name);
    close(number, from, fromKey);
    return true;
  }

  // The description of an object's class: written here, or known from before.
  bool classOf(std::uint32_t head, std::size_t& number) {
    number = head >> 2;
    if ((head & 2) == 0)
      return number < _classes.size() ||
             fail("AMF3::getTraitReference - Error : Undefined trait reference '", number);
    KnownClass read{{}, _members.size(), head >> 4, (head & 4) != 0, (head & 8) != 0};
    if (!text(read.name)) return false;
    for (std::size_t member = 0; member < read.members; ++member) {
      std::string_view name;
      if (!text(name)) return false;
      _members.push_back(name);
    }
    for (const auto& [alias, name] : CLASS_ALIASES)
      if (read.name == alias) read.name = name;
    number = _classes.size();
    _classes.push_back(read);
    return true;
  }

  // Pairs up to the empty key.
  bool namedValues(int depth) {
    constexpr char NO_NAME = 1;
    while (true) {
      if (_at != _end && *_at == NO_NAME) {
        ++_at;
        return true;
      }
      std::string_view name;
      if (!key(name)) return false;
      if (name.empty()) return true;
      _keys.push_back(name);
      if (!value(depth)) return false;
    }
  }

  void field(std::string_view name, Value content) {
    _keys.push_back(name);
    _values.push(std::move(content));
  }

  std::size_t open(Marker marker, int depth) {
    if (depth > DEEPEST) return fail("Nested too deeply"), NEW;
    if (++_containers > ValueBuilder::MOST_CONTAINERS) return fail("Too many lists and objects"), NEW;
    _objects.emplace_back(marker);
    return _objects.size() - 1;
  }

  void close(std::size_t number, std::size_t from, std::size_t fromKey) {
    const std::span keys = std::span<const std::string_view>(_keys).subspan(fromKey);
    KnownObject& known = _objects[number];
    if (!known.value.isMissing()) {
      ValueBuilder::fill(known.value, keys, _values, from);
      _values.push(std::move(known.value));
    } else if (known.marker == LIST && keys.empty()) {
      _values.push(ValueBuilder::list(_values, from));
    } else {
      _values.push(ValueBuilder::map(keys, _values, from));
    }
    known.value = ValueBuilder::borrowed(_values.top());
    known.isOpen = false;
    _keys.resize(fromKey);
  }

  // The value on top stands in for the object itself.
  bool replace(std::size_t number, std::string_view className) {
    Value content = _values.pop();
    if (ValueBuilder::isWeak(content)) return fail("An object cannot stand in for one around it");
    if (!content.isList() && !content.isMap()) return fail("A plain value cannot carry the class name");
    content.set(CLASS_NAME, className);
    _objects[number].value = ValueBuilder::borrowed(content);
    _objects[number].isOpen = false;
    _values.push(std::move(content));
    return true;
  }

  bool message(std::string_view className, int depth, bool& isInPlace) {
    const std::string_view name = className.substr(className.rfind('.') + 1);
    for (const MessageClass& known : MESSAGES)
      if (known.name == name) {
        if (name.starts_with("Command")) {
          field("operation", 1000);
          field("operationName", "unknown");
        }
        for (const MessageLevel* level : known.levels)
          if (level && !messageLevel(*level, depth)) return false;
        return true;
      }
    for (const auto& [wrapper, content] : WRAPPERS)
      if (wrapper == name) {
        _keys.push_back(content);
        return value(depth);
      }
    if (!value(depth)) return false;
    isInPlace = name != "ObjectProxy" && name != "ManagedObjectProxy";
    if (isInPlace) return true;
    const Value& wrapped = _values.discarded.emplace_back(_values.pop());
    _containers += wrapped.size();
    if (_containers > ValueBuilder::MOST_CONTAINERS) return fail("Too many entries");
    for (const Value::Entry& entry : wrapped.entries())
      field(_repaired.emplace_back(entry.key),
            ValueBuilder::isWeak(entry.value) ? ValueBuilder::weak(entry.value) : entry.value);
    return true;
  }

  bool messageLevel(const MessageLevel& level, int depth) {
    std::vector<std::uint8_t> flags;
    do {
      if (_at == _end) return endsEarly();
      flags.push_back(static_cast<std::uint8_t>(*_at++));
    } while (flags.back() >= 0x80);

    for (std::size_t byte = 0; byte < flags.size(); ++byte)
      for (std::size_t bit = 0; bit < 7; ++bit) {
        if ((flags[byte] >> bit & 1) == 0) continue;
        const MessageField field = byte < level.bytes.size() ? level.bytes[byte].fields[bit] : MessageField{};
        const bool isValueless = field.name.empty() && bit == 6;
        if (isValueless) continue;
        if (!value(depth)) return false;
        if (field.name.empty())
          _values.discarded.push_back(_values.pop());
        else
          messageField(field, _values.pop());
      }
    return true;
  }

  void messageField(const MessageField& known, Value read) {
    if (known.form == MessageField::Form::PLAIN) return field(known.name, std::move(read));
    const Value& original = _values.discarded.emplace_back(std::move(read));
    if (known.form == MessageField::Form::UUID) return field(known.name, uuidText(original));
    const std::int32_t operation = original.toInt();
    const bool isKnown = operation >= 0 && operation < static_cast<std::int32_t>(std::size(OPERATIONS));
    field(known.name, operation);
    field("operationName", isKnown ? std::string(OPERATIONS[static_cast<std::size_t>(operation)])
                                   : "invalid." + std::to_string(operation));
  }

  bool endsEarly() { return fail("Unexpected end of the data"); }
  bool fail(std::string_view message) {
    _error = message;
    return false;
  }
  bool fail(std::string_view message, std::size_t reference) {
    _error = std::string(message) + std::to_string(reference) + "'";
    return false;
  }

  static constexpr std::size_t NEW = static_cast<std::size_t>(-1);

  const char* const _begin;
  const char* _at;
  const char* const _end;
  std::string _error;
  std::vector<KnownText> _texts;
  std::vector<KnownObject> _objects;
  std::vector<KnownClass> _classes;
  std::vector<std::string_view> _members;
  ValueStack _values;
  std::vector<std::string_view> _keys;
  std::deque<std::string> _repaired;
  std::size_t _copied = 0;
  std::size_t _containers = 0;
};

}  // namespace

Result read(std::string_view bytes) {
  return Reader(bytes).read();
}

}  // namespace ravelo::Amf3
