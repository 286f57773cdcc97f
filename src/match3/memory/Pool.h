#pragma once

#include <memory>
#include <vector>

namespace ravelo {

// Lends out objects that keep their memory between uses, such as a damage map with its lists. The
// recursion of a chain reaction takes as many as it is deep, and a warm level allocates nothing.
//
//   const auto map = _maps.borrow();
//   map->create(...);              // back in the pool at the end of the scope
template <class Object>
class Pool {
 public:
  class Return {
   public:
    explicit Return(Pool* pool = nullptr) : _pool(pool) {}
    void operator()(Object* object) const { _pool->_free.emplace_back(object); }

   private:
    Pool* _pool;
  };
  using Loan = std::unique_ptr<Object, Return>;

  // As the last user left it: clear it before use.
  Loan borrow() {
    if (_free.empty()) return Loan(new Object, Return(this));
    Object* object = _free.back().release();
    _free.pop_back();
    return Loan(object, Return(this));
  }

 private:
  std::vector<std::unique_ptr<Object>> _free;
};

}  // namespace ravelo
