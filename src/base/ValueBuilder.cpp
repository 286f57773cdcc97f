#include "base/ValueBuilder.h"

#include <bit>
#include <limits>
#include <stdexcept>

namespace ravelo {

namespace {

constexpr std::size_t LARGEST_SIZE = std::numeric_limits<std::uint32_t>::max() / 2;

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
Node* makeNode(std::size_t more) {
  return new (allocate(sizeof(Node) + more)) Node;
}

}  // namespace

Value::Node* Value::makeText(std::string_view text) {
  checkSize(text.size());
  Node* made = makeNode<Node>(text.size());
  made->size = static_cast<std::uint32_t>(text.size());
  std::copy(text.begin(), text.end(), reinterpret_cast<char*>(made + 1));
  return made;
}

// Lists and maps

struct Value::Container::Index {
  static constexpr std::uint32_t EMPTY = 0xffffffff;
  static constexpr std::uint32_t ERASED = 0xfffffffe;

  std::uint32_t mask;
  std::uint32_t used = 0;  // erased ones too

  Slot* slots() { return reinterpret_cast<Slot*>(this + 1); }

  // At least a quarter of the slots stays empty, so a search is short.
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

Value::Container* Value::Container::make(Kind kind, std::size_t itemCapacity, std::size_t entryCapacity) {
  checkSize(itemCapacity);
  checkSize(entryCapacity);
  const std::size_t itemBytes = itemCapacity * sizeof(Value);
  auto* made = makeNode<Container>(itemBytes + entryCapacity * sizeof(Entry));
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
  if (index) std::free(std::exchange(index, nullptr));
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
  std::free(static_cast<void*>(this));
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

// Documents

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

Value ValueBuilder::owned(const Value& borrowed) {
  Value made = borrowed;
  if (!made.container() || made._hold != Value::Hold::NOTHING) return made;
  made._hold = Value::Hold::STRONG;
  made.retain();
  return made;
}

Value ValueBuilder::list(ValueStack& stack, std::size_t from) {
  const std::size_t count = stack.size() - from;
  auto* made = Value::Container::make(Value::Kind::LIST, count);
  if (count > 0)
    std::memcpy(static_cast<void*>(made->items.data), static_cast<void*>(stack.take(from)),
                count * sizeof(Value));
  made->items.size = static_cast<std::uint32_t>(count);
  return {made, Value::Kind::LIST};
}

Value ValueBuilder::map(std::span<const std::string_view> keys, ValueStack& stack, std::size_t from) {
  const std::size_t items = stack.size() - from - keys.size();
  Value made(Value::Container::make(Value::Kind::MAP, items, keys.size()), Value::Kind::LIST);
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
