#include "base/Value.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <limits>
#include <set>
#include <stdexcept>
#include <unordered_map>

#include "base/Date.h"
#include "base/Text.h"
#include "base/ValueBuilder.h"

namespace ravelo {

static_assert(sizeof(Value) == 16);

namespace {

constinit const Value MISSING_VALUE{};
// Beyond it a written index is a key of its own rather than the end of a row of nulls.
constexpr std::size_t LARGEST_GAP = 1 << 20;

// Only the plain form counts: "7", not "07" or "+7".
std::size_t indexOf(std::string_view key) {
  constexpr auto NONE = std::numeric_limits<std::size_t>::max();
  if (key.empty() || key.size() > 9 || key[0] < '0' || key[0] > '9') return NONE;
  if (key[0] == '0' && key.size() > 1) return NONE;
  std::size_t index = 0;
  for (char digit : key) {
    if (digit < '0' || digit > '9') return NONE;
    index = index * 10 + static_cast<std::size_t>(digit - '0');
  }
  return index;
}

// The key by which a map knows this index.
class IndexKey {
 public:
  explicit IndexKey(std::size_t index) : _end(std::to_chars(_digits, _digits + sizeof _digits, index).ptr) {}
  operator std::string_view() const { return {_digits, _end}; }

 private:
  char _digits[20];
  const char* _end;
};

}  // namespace

// Texts

Value::Value(std::string_view text) : Value(makeText(text), Kind::TEXT) {}

Value Value::bytes(std::string_view content) {
  Value made(content);
  made._kind = Kind::BYTES;
  return made;
}

// Lists and maps

Value Value::list(std::initializer_list<Value> items) {
  Container* made = Container::make(Kind::LIST, items.size());
  Value list(made, Kind::LIST);
  for (const Value& item : items)
    made->push(item);
  return list;
}

Value Value::map(std::initializer_list<std::pair<std::string_view, Value>> entries) {
  Container* made = Container::make(Kind::MAP, 0, entries.size());
  Value map(made, Kind::LIST);
  for (const auto& [key, value] : entries)
    made->put(key, value);
  return map;
}

// Natives and dates

struct Value::Native : Node {
  std::shared_ptr<void> object;
  const std::type_info* type = nullptr;
};

Value Value::makeNative(std::shared_ptr<void> object, const std::type_info& type) {
  if (!object) return nullptr;
  auto* made = new Native;
  made->object = std::move(object);
  made->type = &type;
  return {made, Kind::NATIVE};
}

std::shared_ptr<void> Value::nativeOf(const std::type_info& type) const {
  if (_kind != Kind::NATIVE) return nullptr;
  const auto* native = static_cast<const Native*>(_content.node);
  return *native->type == type ? native->object : nullptr;
}

Value Value::date(double unixMilliseconds) {
  Value made(unixMilliseconds);
  made._kind = Kind::DATE;
  return made;
}

double Value::dateMilliseconds() const {
  return _kind == Kind::DATE ? _content.number : std::numeric_limits<double>::quiet_NaN();
}

// Sharing

void Value::retainWeak() {
  // Whoever copies it out of its cycle becomes an owner like any other.
  std::atomic<std::uint32_t>& owners = _content.node->owners;
  std::uint32_t count = owners.load(std::memory_order_relaxed);
  while (count != 0 && !owners.compare_exchange_weak(count, count + 1, std::memory_order_relaxed)) {
  }
  _hold = count == 0 ? Hold::NOTHING : Hold::STRONG;
  if (count == 0) _kind = Kind::NONE;
}

void Value::release() noexcept {
  if (_hold == Hold::WEAK) return static_cast<Container*>(_content.node)->dropWatcher();
  if (_kind == Kind::LIST) return static_cast<Container*>(_content.node)->dropOwner();
  std::atomic<std::uint32_t>& owners = _content.node->owners;
  // Most values have a single owner, who needs no atomic subtraction.
  if (owners.load(std::memory_order_acquire) != 1 && owners.fetch_sub(1, std::memory_order_acq_rel) != 1)
    return;
  if (_kind == Kind::NATIVE)
    delete static_cast<Native*>(_content.node);
  else
    std::free(static_cast<void*>(_content.node));
}

Value::Container* Value::container() const {
  return _kind == Kind::LIST ? static_cast<Container*>(_content.node) : nullptr;
}

bool Value::isSame(const Value& other) const {
  return container() && container() == other.container();
}

// Conversions

namespace {

// The text of lists inside lists, which may hold themselves.
void appendText(std::string& text, const Value& value, int depth) {
  constexpr int DEEPEST = 50;
  constexpr std::size_t LONGEST = 16u << 20;
  if (!value.isList()) {
    text += value.toText();
    return;
  }
  if (depth == DEEPEST) return;
  bool isFirst = true;
  for (const Value& item : value.items()) {
    if (text.size() > LONGEST) return;
    if (!std::exchange(isFirst, false)) text += ',';
    appendText(text, item, depth + 1);
  }
}

}  // namespace

std::string Value::toText() const {
  switch (kind()) {
    case Kind::MISSING:
    case Kind::NONE:
      return {};
    case Kind::FLAG:
      return _content.flag ? "true" : "false";
    case Kind::NUMBER:
      return ravelo::Text::fromNumber(_content.number);
    case Kind::TEXT:
    case Kind::BYTES:
      return std::string(text());
    case Kind::LIST: {
      std::string joined;
      appendText(joined, *this, 0);
      return joined;
    }
    case Kind::MAP:
      return "[object Object]";
    case Kind::DATE:
      return Date::format(_content.number, "yyyy-MM-dd'T'HH:mm:ss.SSS'Z'", true);
    case Kind::NATIVE:
      return "[object]";
  }
  return {};
}

std::string Value::firstText() const {
  constexpr int DEEPEST = 50;
  const Value* first = this;
  bool isAlone = true;
  for (int depth = 0; depth < DEEPEST && first->isList() && first->size() > 0; ++depth) {
    isAlone = isAlone && first->size() == 1;
    first = &first->items().front();
  }
  return (first->isList() ? std::string() : first->toText()) + (isAlone ? "" : ",");
}

double Value::otherToNumber() const {
  switch (kind()) {
    case Kind::MISSING:
    case Kind::NONE:
      return 0;
    case Kind::FLAG:
      return _content.flag ? 1 : 0;
    case Kind::NUMBER:
    case Kind::DATE:
      return _content.number;
    case Kind::TEXT:
    case Kind::BYTES:
      return ravelo::Text::toNumber(text());
    case Kind::LIST:
      return ravelo::Text::toNumber(firstText());
    case Kind::MAP:
    case Kind::NATIVE:
      break;
  }
  return std::numeric_limits<double>::quiet_NaN();
}

std::uint32_t Value::toUint() const {
  return ravelo::Text::wrapToUint(toNumber());
}

bool Value::toFlag() const {
  switch (kind()) {
    case Kind::MISSING:
    case Kind::NONE:
      return false;
    case Kind::FLAG:
      return _content.flag;
    case Kind::NUMBER:
      return _content.number != 0 && !std::isnan(_content.number);
    case Kind::TEXT:
      return !text().empty();
    default:
      return true;
  }
}

bool Value::isSuccess() const {
  if (isText()) return !text().empty() && text() != "0" && text() != "false";
  return toFlag();
}

double Value::leadingNumber() const {
  return isNumber() ? _content.number : ravelo::Text::leadingNumber(firstText());
}

std::int32_t Value::leadingInt() const {
  return ravelo::Text::leadingInt(firstText());
}

// Comparing

bool Value::looselyEquals(const Value& other) const {
  if (isNone() || other.isNone()) return isNone() && other.isNone();
  if (container() || other.container()) return isSame(other);
  if (_kind == Kind::NATIVE || other._kind == Kind::NATIVE)
    return _kind == other._kind &&
           static_cast<Native*>(_content.node)->object == static_cast<Native*>(other._content.node)->object;
  const bool bothTexts = (isText() || isBytes()) && (other.isText() || other.isBytes());
  return bothTexts ? text() == other.text() : toNumber() == other.toNumber();
}

// Compares trees, and what looks like a tree but leads back into itself or joins again.
class ValueComparison {
 public:
  bool areEqual(const Value& left, const Value& right) {
    const Value::Kind kind = left.kind();
    if (kind != right.kind()) return false;
    switch (kind) {
      case Value::Kind::MISSING:
      case Value::Kind::NONE:
        return true;
      case Value::Kind::FLAG:
        return left._content.flag == right._content.flag;
      case Value::Kind::NUMBER:
      case Value::Kind::DATE:
        return left._content.number == right._content.number ||
               (std::isnan(left._content.number) && std::isnan(right._content.number));
      case Value::Kind::TEXT:
      case Value::Kind::BYTES:
        return left.text() == right.text();
      case Value::Kind::LIST:
      case Value::Kind::MAP:
        return areEqual(*left.container(), *right.container());
      case Value::Kind::NATIVE:
        return left.looselyEquals(right);
    }
    return false;
  }

 private:
  bool areEqual(const Value::Container& left, const Value::Container& right) {
    if (&left == &right) return true;
    if (left.items.size != right.items.size || left.entries.size != right.entries.size) return false;
    // A pair met again is equal if nothing else speaks against it.
    if (left.isShared() && right.isShared() && !_met.emplace(&left, &right).second) return true;
    for (std::uint32_t place = 0; place < left.items.size; ++place)
      if (!areEqual(left.items.data[place], right.items.data[place])) return false;
    for (std::uint32_t place = 0; place < left.entries.size; ++place) {
      const Value::Entry& entry = left.entries.data[place];
      const Value::Entry* other = right.entries.data + place;
      if (other->key != entry.key) other = right.find(entry.key);
      if (!other || !areEqual(entry.value, other->value)) return false;
    }
    return true;
  }

  std::set<std::pair<const Value::Container*, const Value::Container*>> _met;
};

bool operator==(const Value& left, const Value& right) {
  return ValueComparison().areEqual(left, right);
}

// Reading lists and maps

std::size_t Value::size() const {
  const Container* own = container();
  if (!own) return 0;
  return own->kind() == Kind::MAP ? own->entries.size : own->items.size;
}

const Value& Value::item(std::size_t index) const {
  const Container* own = container();
  if (!own) return MISSING_VALUE;
  if (index < own->items.size) return own->items.data[index];
  if (own->entries.size == 0) return MISSING_VALUE;
  const Entry* entry = own->find(IndexKey(index));
  return entry ? entry->value : MISSING_VALUE;
}

const Value& Value::operator[](std::string_view key) const {
  const Container* own = container();
  if (!own) return MISSING_VALUE;
  if (own->items.size > 0) {
    const std::size_t index = indexOf(key);
    if (index < own->items.size) return own->items.data[index];
  }
  const Entry* entry = own->find(key);
  return entry ? entry->value : MISSING_VALUE;
}

bool Value::contains(std::string_view key) const {
  const Container* own = container();
  return own && (own->find(key) || indexOf(key) < own->items.size);
}

std::span<const Value> Value::items() const& {
  const Container* own = container();
  return own ? std::span<const Value>(own->items.data, own->items.size) : std::span<const Value>();
}

std::span<const Value::Entry> Value::entries() const& {
  const Container* own = container();
  return own ? std::span<const Entry>(own->entries.data, own->entries.size) : std::span<const Entry>();
}

std::string_view Value::className() const {
  return isMap() ? (*this)["__className"].text() : std::string_view();
}

// Writing them

Value::Container* Value::writable(Kind kind) {
  if (isNone()) *this = Value(Container::make(kind), Kind::LIST);
  return container();
}

void Value::set(std::string_view key, Value value) {
  Container* own = writable(Kind::MAP);
  if (!own) return;
  if (own->items.size > 0) {
    const std::size_t index = indexOf(key);
    if (index <= own->items.size) return setItem(index, std::move(value));
  } else {
    own->become(Kind::MAP);
  }
  own->put(key, std::move(value));
}

void Value::setItem(std::size_t index, Value value) {
  Container* own = writable(Kind::LIST);
  if (!own) return;
  if (own->kind() == Kind::MAP || index > own->items.size + LARGEST_GAP)
    return own->put(IndexKey(index), std::move(value));
  if (index < own->items.size) {
    own->items.data[index] = std::move(value);
    return;
  }
  while (own->items.size < index)
    own->push(nullptr);
  own->push(std::move(value));
}

void Value::push(Value item) {
  Container* own = writable(Kind::LIST);
  if (!own) return;
  if (own->entries.size == 0) own->become(Kind::LIST);
  if (own->kind() == Kind::MAP)
    own->put(IndexKey(own->entries.size), std::move(item));
  else
    own->push(std::move(item));
}

Value Value::removeAt(std::size_t index) {
  Container* own = container();
  if (!own) return {};
  if (index >= own->items.size) {
    Value removed = item(index);
    own->erase(IndexKey(index));
    return removed;
  }
  Value* place = own->items.data + index;
  Value removed = std::as_const(*place);  // a copy: it must not stay a weak hold
  std::move(place + 1, own->items.end(), place);
  std::destroy_at(own->items.end() - 1);
  --own->items.size;
  return removed;
}

bool Value::erase(std::string_view key) {
  Container* own = container();
  return own && own->erase(key);
}

void Value::setClassName(std::string_view name) {
  if (name.empty())
    erase("__className");
  else
    set("__className", name);
}

void Value::clear() {
  if (Container* own = container()) own->clear();
}

// Copies a tree. Whatever is shared in the old one is shared in the same way in the new one.
class ValueCopy {
 public:
  Value copy(const Value& value) {
    const Value::Container* from = value.container();
    if (!from) return value;
    if (from->kind() == Value::Kind::NONE) return nullptr;
    const bool isShared = from->isShared();
    if (isShared) {
      const auto known = _copies.find(from);
      if (known != _copies.end())
        return known->second.isOpen ? ValueBuilder::weak(known->second.copy) : known->second.copy;
    }
    auto* to = Value::Container::make(from->kind(), from->items.size, from->entries.size);
    Value made(to, Value::Kind::LIST);
    if (isShared) _copies[from] = {made, true};
    for (const Value& item : from->items)
      to->push(copy(item));
    for (const Value::Entry& entry : from->entries)
      to->append(entry.key, from->index ? ValueBuilder::hash(entry.key) : 0, copy(entry.value));
    if (isShared) _copies[from].isOpen = false;
    return made;
  }

 private:
  struct Copy {
    Value copy;
    bool isOpen = false;  // still being filled
  };
  std::unordered_map<const Value::Container*, Copy> _copies;
};

Value Value::clone() const {
  return ValueCopy().copy(*this);
}

}  // namespace ravelo
