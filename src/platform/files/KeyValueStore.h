#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"
#include "platform/files/Folder.h"

namespace ravelo {

// A few values that outlive the run, in one file. Every change is written at once.
class KeyValueStore {
 public:
  // An unreadable file counts as an empty store.
  KeyValueStore(Folder folder, std::string_view name);

  bool has(std::string_view key) const;
  Value get(std::string_view key) const;  // missing for an unknown key
  // False if it could not be written; the value is kept for this run all the same.
  bool set(std::string_view key, const Value& value);

 private:
  Folder _folder;
  std::string _fileName;
  Value _values;
};

}  // namespace ravelo
