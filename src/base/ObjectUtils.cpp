#include "base/ObjectUtils.h"

#include <unordered_map>

#include "base/TracerExtended.h"
#include "base/ValueBuilder.h"

namespace ravelo::ObjectUtils {

namespace {

// Builds a tree anew by a rule. A list or map that is met again is the same one again in the new tree.
class Rebuilding {
 public:
  // Answers what takes the value's place, or a missing value to have its content rebuilt.
  using Rule = std::function<Value(const Value&)>;
  Rebuilding(Rule rule, bool dropsKeys) : _rule(std::move(rule)), _dropsKeys(dropsKeys) {}

  Value rebuild(const Value& old) {
    if (Value replacement = _rule(old); !replacement.isMissing()) return replacement;
    if (!old.isList() && !old.isMap()) return old;
    const auto [known, isNew] = _known.try_emplace(ValueBuilder::identity(old));
    if (!isNew) return known->second.isOpen ? ValueBuilder::weak(known->second.made) : known->second.made;
    Value made = old.isList() || _dropsKeys ? Value::list() : Value::map();
    known->second = {made, true};
    for (const Value& item : old.items())
      made.push(rebuild(item));
    for (const Value::Entry& entry : old.entries())
      if (_dropsKeys)
        made.push(rebuild(entry.value));
      else
        made.set(entry.key, rebuild(entry.value));
    _known[ValueBuilder::identity(old)].isOpen = false;
    return made;
  }

 private:
  struct Known {
    Value made;
    bool isOpen = false;
  };
  const Rule _rule;
  const bool _dropsKeys;
  std::unordered_map<const void*, Known> _known;
};

}  // namespace

Value getKeys(const Value& object) {
  Value keys = Value::list();
  for (std::size_t index = 0; index < object.items().size(); ++index)
    keys.push(index);
  for (const Value::Entry& entry : object.entries())
    keys.push(entry.key);
  return keys;
}

std::vector<Value> getValues(const Value& object) {
  std::vector<Value> values(object.items().begin(), object.items().end());
  for (const Value::Entry& entry : object.entries())
    values.push_back(entry.value);
  return values;
}

std::string toString(const Value& object) {
  return TracerExtended::obj(object);
}

Value toArray(const Value& object, bool resetKeys) {
  const auto rule = [](const Value& value) {
    if (value.isList() || value.isMap()) return Value();
    return value.isFlag() || value.isNumber() || value.isText() ? value : Value::list();
  };
  if (!object.isList() && !object.isMap()) return Value::list();
  return Rebuilding(rule, resetKeys).rebuild(object);
}

std::size_t getLength(const Value& object) {
  return object.items().size() + object.entries().size();
}

Value getFirst(const Value& object) {
  if (!object.items().empty()) return object.items().front();
  return object.entries().empty() ? Value(nullptr) : object.entries().front().value;
}

Value cloneObject(const Value& object, const std::function<Value(const Value&)>& filter) {
  if (!filter) return object.clone();
  const auto rule = [&filter](const Value& value) {
    Value copy = filter(value);
    return copy.toFlag() ? copy : Value();
  };
  return Rebuilding(rule, false).rebuild(object);
}

Value arrayToObject(const Value& list) {
  Value object = Value::map();
  if (!list.isList()) return object;
  for (std::size_t index = 0; index < list.size(); ++index)
    object.set(index, list[index]);
  for (const Value::Entry& entry : list.entries())
    object.set(entry.key, entry.value);
  return object;
}

}  // namespace ravelo::ObjectUtils
