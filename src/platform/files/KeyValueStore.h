#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"
#include "platform/files/Disk.h"

namespace ravelo {

// A few values that outlive the run, in one file. Every change is written at once.
class KeyValueStore {
 public:
  // An unreadable file counts as an empty store. The disk outlives it.
  KeyValueStore(Disk& disk, Folder folder, std::string_view name);

  bool has(std::string_view key) const;
  Value get(std::string_view key) const;  // missing for an unknown key
  // What can't be written is kept for this run all the same.
  void set(std::string_view key, const Value& value, Disk::WhenWritten whenWritten = {});

 private:
  Disk& _disk;
  Folder _folder;
  std::string _fileName;
  Value _values;
};

}  // namespace ravelo
