#pragma once

#include <memory>
#include <utility>

#include "base/Value.h"

namespace ravelo {

// Notes something about an object without keeping it alive. Once the object is gone, so is the note.
template <class Object>
class WeakReference {
 public:
  // A note that says nothing (null, false, 0, "") counts as true.
  explicit WeakReference(const std::shared_ptr<Object>& object, Value note = {})
      : _object(object), _value(note.toFlag() ? std::move(note) : Value(true)) {}

  std::shared_ptr<Object> object() const { return _object.lock(); }
  Value value() const { return _object.expired() ? Value(nullptr) : _value; }
  void setValue(Value value) {
    if (!_object.expired()) _value = std::move(value);
  }

 private:
  std::weak_ptr<Object> _object;
  Value _value;
};

}  // namespace ravelo
