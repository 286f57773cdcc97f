#pragma once

#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

namespace ravelo {

// Makes objects that live as long as the arena, each at an address that never changes.
//
// Nothing is ever given back: the rules go on speaking of drops that have left the board (targets of a
// blast, the drop that a fire-fly follows, the master of a mix), so a level frees its objects all at once.
template <class Object>
class Arena {
 public:
  template <class... Arguments>
  Object& make(Arguments&&... arguments) {
    if (_used == CHUNK) {
      _chunks.push_back(std::make_unique<Object[]>(CHUNK));
      _used = 0;
    }
    Object& made = _chunks.back()[_used++];
    made = Object(std::forward<Arguments>(arguments)...);
    return made;
  }

 private:
  static constexpr std::size_t CHUNK = 1024;

  std::vector<std::unique_ptr<Object[]>> _chunks;
  std::size_t _used = CHUNK;
};

}  // namespace ravelo
