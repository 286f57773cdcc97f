#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo::ObjectUtils {

Value getKeys(const Value& object);  // a list; of a list its indexes
// For tables that servers send now as a list, now as a map.
std::vector<Value> getValues(const Value& object);
std::string toString(const Value& object);
// The values in order, all the way down: in a list if the keys are reset, else under their own keys.
Value toArray(const Value& object, bool resetKeys = false);
std::size_t getLength(const Value& object);
Value getFirst(const Value& object);  // null if there is none
inline Value clone(const Value& value) {
  return value.clone();
}
inline Value toObject(const Value& value) {
  return value.clone();
}
// Where the filter gives a true value, that value is the copy.
Value cloneObject(const Value& object, const std::function<Value(const Value&)>& filter = {});
Value arrayToObject(const Value& list);
inline std::string getStringValue(std::string_view text) {
  return std::string(text);
}

}  // namespace ravelo::ObjectUtils
