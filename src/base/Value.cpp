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

namespace {

constinit const Value MISSING_VALUE{};
constexpr std::size_t LARGEST_SIZE = std::numeric_limits<std::uint32_t>::max() / 2;
// Beyond it a written index is a key of its own rather than the end of a row of nulls.
constexpr std::size_t LARGEST_GAP = 1 << 20;

void checkSize(std::size_t size) {
  if (size > LARGEST_SIZE) throw std::length_error("A value has grown beyond 2^31 parts");
}

void* allocate(std::size_t size) {
  void* memory = std::malloc(size);
  if (!memory) throw std::bad_alloc();
  return memory;
}

// With room for more behind it.
template <class Node>
Node* makeNode(std::size_t more, DocumentMemory* memory) {
  void* const packed = memory ? memory->take(sizeof(Node) + more) : nullptr;
  auto* node = new (packed ? packed : allocate(sizeof(Node) + more)) Node;
  node->isPacked = packed != nullptr;
  return node;
}

template <class Node>
void freeNode(Node* node) {
  if (node->isPacked)
    DocumentMemory::giveBack(node);
  else
    std::free(static_cast<void*>(node));
}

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

Value::Value(std::string_view text) : Value(makeText(text, nullptr), Kind::TEXT) {}

Value::Node* Value::makeText(std::string_view text, DocumentMemory* memory) {
  checkSize(text.size());
  Node* made = makeNode<Node>(text.size(), memory);
  made->size = static_cast<std::uint32_t>(text.size()) & LARGEST_SIZE;
  std::copy(text.begin(), text.end(), reinterpret_cast<char*>(made + 1));
  return made;
}

Value Value::bytes(std::string_view content) {
  Value made(content);
  made._kind = Kind::BYTES;
  return made;
}

// Lists and maps

struct Value::Container::Index {
  static constexpr std::uint32_t EMPTY = 0xffffffff;
  static constexpr std::uint32_t ERASED = 0xfffffffe;

  std::uint32_t mask;
  std::uint32_t used = 0;  // erased ones too

  Slot* slots() { return reinterpret_cast<Slot*>(this + 1); }

  // A third of the slots stays empty at least, so a search is short.
  static Index* make(std::size_t keys) {
    const std::size_t count = std::bit_ceil(keys + keys / 2);
    void* memory = allocate(sizeof(Index) + count * sizeof(Slot));
    auto* index = new (memory) Index{static_cast<std::uint32_t>(count - 1)};
    std::fill_n(index->slots(), count, Slot{0, EMPTY});
    return index;
  }
  bool isFull() const { return used > mask / 4 * 3; }
  void add(std::uint32_t hash, std::uint32_t position) {
    std::uint32_t slot = hash & mask;
    while (slots()[slot].position != EMPTY)
      slot = (slot + 1) & mask;
    slots()[slot] = {hash, position};
    ++used;
  }
  Slot* find(std::uint32_t hash, std::string_view key, const Entry* all) {
    for (std::uint32_t slot = hash & mask;; slot = (slot + 1) & mask) {
      Slot& found = slots()[slot];
      if (found.position == EMPTY) return nullptr;
      if (found.hash == hash && found.position != ERASED && all[found.position].key == key) return &found;
    }
  }
  void erase(Slot& erased) {
    const std::uint32_t position = erased.position;
    erased.position = ERASED;
    for (std::uint32_t slot = 0; slot <= mask; ++slot) {
      std::uint32_t& other = slots()[slot].position;
      if (other > position && other < ERASED) --other;
    }
  }
};

std::uint32_t ValueBuilder::hash(std::string_view key) {
  constexpr std::uint64_t FACTOR = 0x9e3779b97f4a7c15;
  std::uint64_t mixed = key.size() * FACTOR;
  const char* from = key.data();
  std::size_t left = key.size();
  const auto mix = [&mixed](std::uint64_t part) {
    mixed = (mixed ^ part) * FACTOR;
    mixed ^= mixed >> 32;
  };
  for (; left >= 8; left -= 8, from += 8) {
    std::uint64_t part;
    std::memcpy(&part, from, 8);
    mix(part);
  }
  if (left >= 4) {
    std::uint32_t first, last;
    std::memcpy(&first, from, 4);
    std::memcpy(&last, from + left - 4, 4);
    mix(first | static_cast<std::uint64_t>(last) << 32);
  } else if (left > 0) {
    const auto at = [from](std::size_t place) { return static_cast<unsigned char>(from[place]); };
    mix(at(0) | static_cast<std::uint64_t>(at(left / 2)) << 8 |
        static_cast<std::uint64_t>(at(left - 1)) << 16);
  }
  return static_cast<std::uint32_t>(mixed >> 16);
}

Value::Container* Value::Container::make(Kind kind, std::size_t itemCapacity, std::size_t entryCapacity,
                                         DocumentMemory* memory) {
  checkSize(itemCapacity);
  checkSize(entryCapacity);
  const std::size_t itemBytes = itemCapacity * sizeof(Value);
  auto* made = makeNode<Container>(itemBytes + entryCapacity * sizeof(Entry), memory);
  made->become(kind);
  char* rest = reinterpret_cast<char*>(made + 1);
  made->items = {reinterpret_cast<Value*>(rest), 0, static_cast<std::uint32_t>(itemCapacity)};
  made->entries = {reinterpret_cast<Entry*>(rest + itemBytes), 0, static_cast<std::uint32_t>(entryCapacity)};
  return made;
}

template <class Item>
void Value::Container::empty(ContainerArray<Item>& array) {
  // What dies here may look at this container on its way out.
  const ContainerArray<Item> old = std::exchange(array, {});
  std::destroy(old.begin(), old.end());
  if (old.isApart) std::free(static_cast<void*>(old.data));
}

template <class Item>
void Value::Container::grow(ContainerArray<Item>& array, std::size_t capacity) {
  checkSize(capacity);
  auto* data = static_cast<Item*>(allocate(capacity * sizeof(Item)));
  std::uninitialized_move(array.begin(), array.end(), data);
  std::destroy(array.begin(), array.end());
  if (array.isApart) std::free(static_cast<void*>(array.data));
  array.data = data;
  array.capacity = static_cast<std::uint32_t>(capacity) & LARGEST_SIZE;
  array.isApart = 1;
}

void Value::Container::clear() {
  std::free(std::exchange(index, nullptr));
  empty(items);
  empty(entries);
}

void Value::Container::dropOwner() {
  if (owners.load(std::memory_order_acquire) != 1 && owners.fetch_sub(1, std::memory_order_acq_rel) != 1)
    return;
  owners.store(0, std::memory_order_relaxed);
  clear();
  become(Kind::NONE);
  dropWatcher();
}

void Value::Container::dropWatcher() {
  if (watchers.load(std::memory_order_acquire) != 1 && watchers.fetch_sub(1, std::memory_order_acq_rel) != 1)
    return;
  freeNode(this);
}

void Value::Container::push(Value item) {
  if (items.size == items.capacity) grow(items, items.size < 4 ? 4 : std::size_t{items.size} * 2);
  new (items.end()) Value(std::move(item));
  ++items.size;
}

Value::Entry* Value::Container::find(std::string_view key) const {
  if (index) {
    const Slot* slot = index->find(ValueBuilder::hash(key), key, entries.data);
    return slot ? entries.data + slot->position : nullptr;
  }
  for (Entry& entry : entries)
    if (entry.key == key) return &entry;
  return nullptr;
}

void Value::Container::append(std::string_view key, std::uint32_t hash, Value value) {
  if (entries.size == entries.capacity) grow(entries, entries.size < 4 ? 4 : std::size_t{entries.size} * 2);
  new (entries.end()) Entry{std::string(key), std::move(value)};
  ++entries.size;
  if (index && !index->isFull())
    index->add(hash, entries.size - 1);
  else if (entries.size > LINEAR_SEARCH)
    buildIndex();
}

void Value::Container::buildIndex() {
  std::free(std::exchange(index, nullptr));
  index = Index::make(entries.capacity);
  for (std::uint32_t position = 0; position < entries.size; ++position)
    index->add(ValueBuilder::hash(entries.data[position].key), position);
}

void Value::Container::put(std::string_view key, Value value) {
  if (Entry* entry = find(key))
    entry->value = std::move(value);
  else
    append(key, index ? ValueBuilder::hash(key) : 0, std::move(value));
}

bool Value::Container::erase(std::string_view key) {
  Entry* entry = find(key);
  if (!entry) return false;
  if (index) index->erase(*index->find(ValueBuilder::hash(key), key, entries.data));
  const Entry erased = std::move(*entry);
  std::move(entry + 1, entries.end(), entry);
  std::destroy_at(entries.end() - 1);
  --entries.size;
  return true;
}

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
    freeNode(_content.node);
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

std::span<const Value> Value::items() const {
  const Container* own = container();
  return own ? std::span<const Value>(own->items.data, own->items.size) : std::span<const Value>();
}

std::span<const Value::Entry> Value::entries() const {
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

// Building them

bool DocumentMemory::openBlock(std::size_t size) {
#if defined(__SANITIZE_ADDRESS__)
  constexpr bool IS_WATCHED = true;
#elif defined(__has_feature)
  constexpr bool IS_WATCHED = __has_feature(address_sanitizer);
#else
  constexpr bool IS_WATCHED = false;
#endif
  // The sanitizer sees a use after free only if each part is freed by itself.
  if (IS_WATCHED || size > LARGEST / 8) return false;
  leaveBlock();
  const std::size_t blockSize = std::max(_nextSize, size + sizeof(Block));
  _block = new (allocate(blockSize)) Block{OPEN};
  _at = reinterpret_cast<char*>(_block + 1);
  _end = reinterpret_cast<char*>(_block) + blockSize;
  _parts = 0;
  return true;
}

void ValueStack::grow() {
  const std::size_t size = this->size();
  const std::size_t capacity = std::max<std::size_t>(size * 2, 64);
  // A Value never points at itself, so its bytes can move.
  void* moved = std::realloc(static_cast<void*>(_begin), capacity * sizeof(Value));
  if (!moved) throw std::bad_alloc();
  _begin = static_cast<Value*>(moved);
  _end = _begin + size;
  _limit = _begin + capacity;
}

Value ValueBuilder::weak(const Value& container) {
  Value made;
  made._content = container._content;
  made._kind = Value::Kind::LIST;
  made._hold = Value::Hold::WEAK;
  container.container()->watchers.fetch_add(1, std::memory_order_relaxed);
  return made;
}

Value ValueBuilder::borrowed(const Value& container) {
  Value note;
  note._content = container._content;
  note._kind = container._kind;
  return note;
}

Value ValueBuilder::owned(const Value& borrowed) {
  Value made = borrowed;
  if (!made.container() || made._hold != Value::Hold::NOTHING) return made;
  made._hold = Value::Hold::STRONG;
  made.retain();
  return made;
}

Value ValueBuilder::text(std::string_view text, ValueStack& stack) {
  return {Value::makeText(text, &stack.memory), Value::Kind::TEXT};
}

Value ValueBuilder::list(ValueStack& stack, std::size_t from) {
  const std::size_t count = stack.size() - from;
  auto* made = Value::Container::make(Value::Kind::LIST, count, 0, &stack.memory);
  if (count > 0)
    std::memcpy(static_cast<void*>(made->items.data), static_cast<void*>(stack.take(from)),
                count * sizeof(Value));
  made->items.size = static_cast<std::uint32_t>(count);
  return {made, Value::Kind::LIST};
}

Value ValueBuilder::map(std::span<const std::string_view> keys, ValueStack& stack, std::size_t from) {
  const std::size_t items = stack.size() - from - keys.size();
  Value made(Value::Container::make(Value::Kind::MAP, items, keys.size(), &stack.memory), Value::Kind::LIST);
  fill(made, keys, stack, from);
  return made;
}

void ValueBuilder::fill(const Value& opened, std::span<const std::string_view> keys, ValueStack& stack,
                        std::size_t from) {
  Value::Container& own = *opened.container();
  const std::size_t items = stack.size() - from - keys.size();
  Value* value = stack.take(from);
  // One bit a key tells that most keys are new without a search.
  std::uint64_t met = 0;
  for (const std::string_view key : keys) {
    const std::uint32_t hashed = hash(key);
    const std::uint64_t bit = std::uint64_t{1} << (hashed & 63);
    Value::Entry* const known = (met & bit) != 0 || own.index ? own.find(key) : nullptr;
    if (known)
      stack.discarded.push_back(std::exchange(known->value, std::move(*value)));
    else
      own.append(key, hashed, std::move(*value));
    met |= bit;
    ++value;
  }
  if (items > 0)
    own.become(Value::Kind::LIST);
  else if (!keys.empty())
    own.become(Value::Kind::MAP);
  for (std::size_t place = 0; place < items; ++place)
    own.push(std::move(*value++));
}

}  // namespace ravelo
