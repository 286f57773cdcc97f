#pragma once

#include <atomic>
#include <concepts>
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
// the order in which keys were added. Several threads may read one tree; writing needs it for oneself.
//
//   Value answer = Json::parse(text);
//   int lives = answer["account"]["Life"].toInt();     // 0 if anything on the way is missing
class Value {
 public:
  enum class Kind : std::uint8_t { MISSING, NONE, FLAG, NUMBER, TEXT, LIST, MAP, BYTES, DATE, NATIVE };
  struct Entry;

  // Making one. A default Value is "missing", which differs from null.
  constexpr Value() = default;
  Value(std::nullptr_t) : _kind(Kind::NONE) {}
  template <class Number>
  requires std::is_arithmetic_v<Number> Value(Number number) {
    if constexpr (std::is_same_v<Number, bool>) {
      _kind = Kind::FLAG;
      _content.flag = number;
    } else {
      _kind = Kind::NUMBER;
      _content.number = static_cast<double>(number);
    }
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

  Value(const Value& other) : _content(other._content), _kind(other._kind), _hold(other._hold) {
    if (_hold != Hold::NOTHING) retain();
  }
  Value(Value&& other) noexcept : _content(other._content), _kind(other._kind), _hold(other._hold) {
    other._kind = Kind::MISSING;
    other._hold = Hold::NOTHING;
  }
  Value& operator=(const Value& other) { return *this = Value(other); }
  Value& operator=(Value&& other) noexcept {
    // Last comes the end of the old content: it may hold the other one.
    const Value old = std::move(*this);
    _content = other._content;
    _kind = std::exchange(other._kind, Kind::MISSING);
    _hold = std::exchange(other._hold, Hold::NOTHING);
    return *this;
  }
  ~Value() {
    if (_hold != Hold::NOTHING) release();
  }

  // What it is.
  Kind kind() const { return _kind == Kind::LIST ? static_cast<Kind>(_content.node->size) : _kind; }
  bool isMissing() const { return _kind == Kind::MISSING; }
  bool isNull() const { return kind() == Kind::NONE; }
  bool isNone() const { return isMissing() || isNull(); }
  bool isFlag() const { return _kind == Kind::FLAG; }
  bool isNumber() const { return _kind == Kind::NUMBER; }
  bool isText() const { return _kind == Kind::TEXT; }
  bool isList() const { return kind() == Kind::LIST; }
  bool isMap() const { return kind() == Kind::MAP; }
  bool isBytes() const { return _kind == Kind::BYTES; }
  bool isDate() const { return _kind == Kind::DATE; }

  // Conversions. They never fail; each tells what a value of another kind becomes.
  std::string toText() const;  // numbers in shortest form; a list joined by commas; none: ""
  double toNumber() const {    // the whole text must be a number, else NaN; "" and none are 0
    return _kind == Kind::NUMBER ? _content.number : otherToNumber();
  }
  std::int32_t toInt() const { return static_cast<std::int32_t>(toUint()); }
  std::uint32_t toUint() const;     // by way of toNumber: cut toward zero, wrapped at 2^32; NaN is 0
  bool toFlag() const;              // false: none, 0, NaN, "" and false; "0" and "false" are true
  bool isSuccess() const;           // a server's yes: present and not false, 0, "", "0" or "false"
  double leadingNumber() const;     // longest decimal prefix of its text; none gives NaN
  std::int32_t leadingInt() const;  // leading digits of its text; none gives 0
  std::string_view text() const {   // the text or the bytes themselves; "" for any other kind
    if (_kind != Kind::TEXT && _kind != Kind::BYTES) return {};
    return {reinterpret_cast<const char*>(_content.node + 1), _content.node->size};
  }
  double dateMilliseconds() const;  // NaN for any other kind
  template <class Object>
  std::shared_ptr<Object> native() const {  // none unless it holds exactly this type
    return std::static_pointer_cast<Object>(nativeOf(typeid(Object)));
  }

  // Loose equality, as servers' answers need it: 1, "1" and true are equal; NaN equals nothing; lists and
  // maps equal only themselves.
  bool looselyEquals(const Value& other) const;
  // The same kind and content, all the way down, in whatever order maps hold their keys.
  friend bool operator==(const Value& left, const Value& right);

  // Writing to a missing or null value makes it a list or map; writing to any other kind changes nothing.

  // Lists. Reading past the end gives a missing value.
  std::size_t size() const;  // of a list its items, of a map its entries, else 0
  template <std::integral Index>
  const Value& operator[](Index index) const {
    return item(static_cast<std::size_t>(index));
  }
  template <std::integral Index>
  void set(Index index, Value value) {  // fills a gap with nulls
    setItem(static_cast<std::size_t>(index), std::move(value));
  }
  void push(Value item);
  Value removeAt(std::size_t index);
  std::span<const Value> items() const&;       // valid until the list changes
  std::span<const Value> items() && = delete;  // the list would be gone before it is read: name it first

  // Maps. Servers send an empty list where an empty map is meant: reading a key from it gives nothing,
  // and writing one turns it into a map, for everybody who shares it. They also send a table with whole
  // numbers as keys now as a list, now as a map: table[7] and table["7"] read both.
  const Value& operator[](std::string_view key) const;
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  const Value& operator[](const std::string& key) const { return (*this)[std::string_view(key)]; }
  bool contains(std::string_view key) const;                               // whatever its value
  bool has(std::string_view key) const { return !(*this)[key].isNone(); }  // neither missing nor null
  void set(std::string_view key, Value value);
  void set(const char* key, Value value) { set(std::string_view(key), std::move(value)); }
  void set(const std::string& key, Value value) { set(std::string_view(key), std::move(value)); }
  bool erase(std::string_view key);
  // In insertion order; valid until the map changes. A list has them too if it carries named parts.
  std::span<const Entry> entries() const&;
  std::span<const Entry> entries() && = delete;
  // Typed objects of the binary protocol carry the name of their class, as their entry "__className"; ""
  // for plain maps.
  std::string_view className() const;
  void setClassName(std::string_view name);

  void clear();  // of a list or map
  // A copy that shares nothing with this one; cycles stay cycles.
  Value clone() const;
  // The same list or map, not merely an equal one.
  bool isSame(const Value& other) const;

 private:
  friend class ValueBuilder;
  friend class ValueComparison;
  friend class ValueCopy;

  struct Node {
    std::atomic<std::uint32_t> owners{1};
    std::uint32_t size = 0;  // of a text; lists and maps keep their kind here
  };
  struct Container;
  struct Native;
  union Content {
    double number = 0;
    bool flag;
    Node* node;
  };
  // A value inside a cycle holds the list or map around it weakly, else the cycle would never be freed.
  enum class Hold : std::uint8_t { NOTHING, STRONG, WEAK };

  Value(Node* node, Kind kind) : _kind(kind), _hold(Hold::STRONG) { _content.node = node; }
  static Node* makeText(std::string_view text);
  static Value makeNative(std::shared_ptr<void> object, const std::type_info& type);
  std::shared_ptr<void> nativeOf(const std::type_info& type) const;

  const Value& item(std::size_t index) const;
  void setItem(std::size_t index, Value value);
  void retain() {
    if (_hold == Hold::STRONG)
      _content.node->owners.fetch_add(1, std::memory_order_relaxed);
    else
      retainWeak();
  }
  void retainWeak();
  void release() noexcept;
  double otherToNumber() const;
  std::string firstText() const;   // what its text begins with, of a list up to the first comma
  Container* container() const;    // none for other kinds
  Container* writable(Kind kind);  // a missing or null value becomes an empty one of this kind

  Content _content;
  Kind _kind = Kind::MISSING;  // LIST for both lists and maps: the shared node knows which it is
  Hold _hold = Hold::NOTHING;
};

struct Value::Entry {
  std::string key;
  Value value;
};

}  // namespace ravelo
