#include "platform/files/KeyValueStore.h"

#include <algorithm>
#include <utility>

#include "base/Amf3.h"

namespace ravelo {

KeyValueStore::KeyValueStore(Disk& disk, Folder folder, std::string_view name)
    : _disk(disk),
      _folder(std::move(folder)),
      _fileName(std::string(name) + ".store"),
      _values(Value::map()) {
  std::replace(_fileName.begin(), _fileName.end(), '/', '_');
  const auto content = _disk.read(_folder, _fileName);
  if (!content) return;
  if (const auto stored = Amf3::read(*content); stored && stored.value.isMap()) _values = stored.value;
}

bool KeyValueStore::has(std::string_view key) const {
  return _values.contains(key);
}

Value KeyValueStore::get(std::string_view key) const {
  return _values[key];
}

void KeyValueStore::set(std::string_view key, const Value& value, Disk::WhenWritten whenWritten) {
  _values.set(key, value);
  if (auto content = Amf3::write(_values))
    _disk.write(_folder, _fileName, std::move(*content), std::move(whenWritten));
  else if (whenWritten)
    whenWritten(false);
}

}  // namespace ravelo
