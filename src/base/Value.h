#pragma once

#include <cstdint>
#include <initializer_list>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace ravelo {

// Data whose shape is known only at run time: settings, server answers, game tables, level descriptions,
// payloads of events.
//
// Lists and maps are shared handles: a copy of a Value sees what is written through the other. Maps keep
// the order in which keys were added. A tree of values belongs to one thread at a time.
//
//   Value answer = Json::parse(text);
//   int lives = answer["account"]["Life"].toInt();     // 0 if anything on the way is missing
class Value {
 public:
  enum class Kind : std::uint8_t { MISSING, NONE, FLAG, NUMBER, TEXT, LIST, MAP, BYTES, DATE, NATIVE };
  struct Entry;

  // Making one. A default Value is "missing", which differs from null.
  Value() = default;
  Value(std::nullptr_t);
  template <class Number>
  requires std::is_arithmetic_v<Number> Value(Number number) {
    if constexpr (std::is_same_v<Number, bool>)
      setFlag(number);
    else
      setNumber(static_cast<double>(number));
  }
  Value(std::string_view text);
  Value(const std::string& text) : Value(std::string_view(text)) {}
  Value(const char* text) : Value(std::string_view(text)) {}
  static Value list(std::initializer_list<Value> items = {});
  static Value map(std::initializer_list<std::pair<std::string_view, Value>> entries = {});
  static Value bytes(std::string_view content);
  static Value date(double unixMilliseconds);
  // Carries an object of the game itself (a player record, a dialog, a callback) through an event or a map.
  template <class Object>
  static Value native(std::shared_ptr<Object> object) {
    return makeNative(std::move(object), typeid(Object));
  }

  Value(const Value& other);
  Value(Value&& other) noexcept;
  Value& operator=(const Value& other);
  Value& operator=(Value&& other) noexcept;
  ~Value();

  // What it is.
  Kind kind() const;
  bool isMissing() const { return kind() == Kind::MISSING; }
  bool isNull() const { return kind() == Kind::NONE; }
  bool isNone() const { return isMissing() || isNull(); }
  bool isFlag() const { return kind() == Kind::FLAG; }
  bool isNumber() const { return kind() == Kind::NUMBER; }
  bool isText() const { return kind() == Kind::TEXT; }
  bool isList() const { return kind() == Kind::LIST; }
  bool isMap() const { return kind() == Kind::MAP; }
  bool isBytes() const { return kind() == Kind::BYTES; }
  bool isDate() const { return kind() == Kind::DATE; }

  // Conversions. They never fail; each tells what a value of another kind becomes.
  std::string toText() const;  // numbers in shortest form; a list joined by commas; none: ""
  double toNumber() const;     // the whole text must be a number, else NaN; "" and null are 0
  std::int32_t toInt() const;  // by way of toNumber: cut toward zero, wrapped at 2^32; NaN is 0
  std::uint32_t toUint() const;
  bool toFlag() const;              // false: none, 0, NaN, "" and false; "0" and "false" are true
  bool isSuccess() const;           // a server's yes: present and not false, 0, "0" or "false"
  double leadingNumber() const;     // longest decimal prefix of its text; none gives NaN
  std::int32_t leadingInt() const;  // leading digits of its text; none gives 0
  std::string_view text() const;    // the text or the bytes themselves; "" for any other kind
  double dateMilliseconds() const;  // NaN for any other kind
  template <class Object>
  std::shared_ptr<Object> native() const {  // none unless it holds exactly this type
    return std::static_pointer_cast<Object>(nativeOf(typeid(Object)));
  }

  // Loose equality, as servers' answers need it: 1, "1" and true are equal; NaN equals nothing; lists and
  // maps equal only themselves.
  bool looselyEquals(const Value& other) const;
  // The same kind and content, all the way down.
  friend bool operator==(const Value& left, const Value& right);

  // Lists. Reading past the end gives a missing value.
  std::size_t size() const;  // of a list its items, of a map its entries, else 0
  const Value& operator[](std::size_t index) const;
  const Value& operator[](int index) const { return (*this)[static_cast<std::size_t>(index)]; }
  void set(std::size_t index, Value item);  // fills a gap with nulls
  void push(Value item);
  Value removeAt(std::size_t index);
  std::span<const Value> items() const;  // valid until the list changes

  // Maps. Servers send an empty list where an empty map is meant: reading a key from it gives nothing,
  // and writing one turns it into a map, for everybody who shares it.
  const Value& operator[](std::string_view key) const;
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  bool contains(std::string_view key) const;                               // whatever its value
  bool has(std::string_view key) const { return !(*this)[key].isNone(); }  // neither missing nor null
  void set(std::string_view key, Value value);
  bool erase(std::string_view key);
  std::span<const Entry> entries() const;  // in insertion order; valid until the map changes
  // Typed objects of the binary protocol carry the name of their class; "" for plain maps.
  std::string_view className() const;
  void setClassName(std::string_view name);

  void clear();  // of a list or map
  // A copy that shares nothing with this one; cycles stay cycles.
  Value clone() const;
  // The same list or map, not merely an equal one.
  bool isSame(const Value& other) const;

 private:
  void setFlag(bool flag);
  void setNumber(double number);
  static Value makeNative(std::shared_ptr<void> object, const std::type_info& type);
  std::shared_ptr<void> nativeOf(const std::type_info& type) const;

  struct Node;
  union {
    double _number = 0;
    bool _flag;
    Node* _node;
  };
  Kind _kind = Kind::MISSING;
};

struct Value::Entry {
  std::string key;
  Value value;
};

}  // namespace ravelo
