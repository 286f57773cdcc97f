#include "platform/files/KeyValueStore.h"

#include <algorithm>

#include "base/Amf3.h"

namespace ravelo {

KeyValueStore::KeyValueStore(Folder folder, std::string_view name)
    : _folder(std::move(folder)), _fileName(std::string(name) + ".store"), _values(Value::map()) {
  std::replace(_fileName.begin(), _fileName.end(), '/', '_');
  const auto content = _folder.read(_fileName);
  if (!content) return;
  if (const auto stored = Amf3::read(*content); stored && stored.value.isMap()) _values = stored.value;
}

bool KeyValueStore::has(std::string_view key) const {
  return _values.contains(key);
}

Value KeyValueStore::get(std::string_view key) const {
  return _values[key];
}

bool KeyValueStore::set(std::string_view key, const Value& value) {
  _values.set(key, value);
  const auto content = Amf3::write(_values);
  return content && _folder.write(_fileName, *content);
}

}  // namespace ravelo
