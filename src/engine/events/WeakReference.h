#pragma once

#include <memory>
#include <utility>

#include "base/Value.h"

namespace ravelo {

// Notes something about an object without keeping it alive: the token that a text field shows, say.
template <class Object>
class WeakReference {
 public:
  // A value that counts as false is kept as true: then only the object matters.
  explicit WeakReference(const std::shared_ptr<Object>& object, Value value = {})
      : _object(object), _value(value.toFlag() ? std::move(value) : Value(true)) {}

  std::shared_ptr<Object> object() const { return _object.lock(); }

  // Null once the object is gone.
  Value value() const { return _object.expired() ? Value(nullptr) : _value; }
  void setValue(Value value) {
    if (!_object.expired()) _value = std::move(value);
  }

 private:
  std::weak_ptr<Object> _object;
  Value _value;
};

}  // namespace ravelo
