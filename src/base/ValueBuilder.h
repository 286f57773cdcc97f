#pragma once

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"

// The insides of Value, for this room alone.
namespace ravelo {

// A growing array of a container. It begins in the memory block of the container itself, so that a list or
// map read from a file, which hardly ever grows, is a single block.
template <class Item>
struct ContainerArray {
  Item* data = nullptr;
  std::uint32_t size = 0;
  std::uint32_t capacity : 31 = 0;
  std::uint32_t isApart : 1 = 0;  // in a memory block of its own

  Item* begin() const { return data; }
  Item* end() const { return data + size; }
};

struct Value::Container : Node {
  struct Slot {
    std::uint32_t hash;
    std::uint32_t position;  // of an entry
  };
  struct Index;
  // Up to this many keys, looking at each one is faster than an index.
  static constexpr std::uint32_t LINEAR_SEARCH = 16;

  std::atomic<std::uint32_t> watchers{1};  // weak holds, and one for all owners together
  ContainerArray<Value> items;
  ContainerArray<Entry> entries;
  Index* index = nullptr;

  static Container* make(Kind kind, std::size_t itemCapacity = 0, std::size_t entryCapacity = 0);
  Kind kind() const { return static_cast<Kind>(size); }  // NONE once the last owner has gone
  void become(Kind kind) { size = static_cast<std::uint32_t>(kind); }
  void clear();
  void dropOwner();
  void dropWatcher();
  bool isShared() const {
    return owners.load(std::memory_order_relaxed) > 1 || watchers.load(std::memory_order_relaxed) > 1;
  }

  void push(Value item);
  Entry* find(std::string_view key) const;
  void put(std::string_view key, Value value);
  // For a key that is known to be new.
  void append(std::string_view key, std::uint32_t hash, Value value);
  bool erase(std::string_view key);

 private:
  template <class Item>
  void grow(ContainerArray<Item>& array, std::size_t capacity);
  template <class Item>
  static void empty(ContainerArray<Item>& array);
  void buildIndex();
};

// Values under construction. A codec pushes what it reads; a finished list or map takes its part from the
// top.
class ValueStack {
 public:
  ValueStack() = default;
  ValueStack(const ValueStack&) = delete;
  ValueStack& operator=(const ValueStack&) = delete;
  ~ValueStack() {
    std::destroy(_begin, _end);
    std::free(static_cast<void*>(_begin));
  }

  std::size_t size() const { return static_cast<std::size_t>(_end - _begin); }
  template <class... Arguments>
  void push(Arguments&&... arguments) {
    if (_end == _limit) grow();
    new (_end) Value(std::forward<Arguments>(arguments)...);
    ++_end;
  }
  const Value& top() const { return _end[-1]; }
  Value pop() {
    Value top = std::move(*--_end);
    return top;
  }
  // The values from this place up, which the caller moves elsewhere.
  Value* take(std::size_t from) { return _end = _begin + from; }

  // Values that were read but have no place in the document. Something later may still refer to them.
  std::vector<Value> discarded;

 private:
  void grow();

  Value* _begin = nullptr;
  Value* _end = nullptr;
  Value* _limit = nullptr;
};

class ValueBuilder {
 public:
  // What one document may hold. A few bytes of text can make a whole list, so the length alone bounds little.
  static constexpr std::size_t MOST_CONTAINERS = 4'000'000;

  static std::uint32_t hash(std::string_view key);

  // Lists and maps made from the top of the stack, in one block of memory each. Values beyond the number of
  // keys make a list of them, with the keys as its named parts.
  static Value list(ValueStack& stack, std::size_t from);
  static Value map(std::span<const std::string_view> keys, ValueStack& stack, std::size_t from);

  // A list or map that its own content may refer to while it is being read.
  static Value open(Value::Kind kind) { return Value(Value::Container::make(kind), Value::Kind::LIST); }
  static void fill(const Value& opened, std::span<const std::string_view> keys, ValueStack& stack,
                   std::size_t from);
  // The same list or map, held weakly.
  static Value weak(const Value& container);
  static bool isWeak(const Value& value) { return value._hold == Value::Hold::WEAK; }

  // A note of a list or map that does not keep it alive, and the true value that such a note stands for.
  static Value borrowed(const Value& container) {
    Value note;
    note._content = container._content;
    note._kind = container._kind;
    return note;
  }
  static Value owned(const Value& borrowed);

  // Whether a list or map may be met in more than one place.
  static bool isShared(const Value& container) { return container.container()->isShared(); }
  // Tells lists and maps apart; null for other kinds.
  static const void* identity(const Value& value) {
    return value._kind == Value::Kind::LIST ? value._content.node : nullptr;
  }
};

}  // namespace ravelo
