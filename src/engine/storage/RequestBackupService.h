#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "base/EventDispatcher.h"
#include "base/Value.h"
#include "platform/files/RecordFile.h"

namespace ravelo {

// Requests that wait for a better connection, even until the next run. They stand in a file of the device's
// cache: a new one is added at its end, a removed one is only marked, and the file is written anew when it is
// next opened.
class RequestBackupService : public EventDispatcher {
 public:
  // Raised on itself; errors bring a text.
  static constexpr std::string_view CLOSED = "fileStreamClosed";
  static constexpr std::string_view ERASED = "backupServiceErased";
  static constexpr std::string_view IO_ERROR = "backupIOError";
  static constexpr std::string_view FILE_CORRUPTED = "backupFileCorrupted";  // what could be read is kept

  // With `rewrite` it forgets what the last run has left.
  explicit RequestBackupService(std::string name, bool rewrite = false);

  // Opens the file. False if it can't, or if it is already open.
  bool run();
  void close();
  void erase();  // for good
  bool running() const { return _file.has_value(); }
  bool erased() const { return _erased; }

  // The queue. All of this does nothing unless it runs.
  int length() const;                                     // -1 unless it runs
  Value getRequest(int index) const;                      // null if there is none
  int indexOf(const Value& request, int from = 0) const;  // that very request, not an equal one; or -1
  int appendLast(const Value& request);                   // the new length, or -1
  void appendFirst(const Value& request);
  Value removeFirst();  // null if there is none
  Value removeLast();

 private:
  struct Entry {
    Value request;
    std::uint64_t position;  // of its record in the file
  };

  std::string load();
  bool rewriteFile();
  Value remove(std::size_t index);
  void fail();

  const std::string _fileName;
  const bool _rewrite;
  bool _erased = false;
  std::optional<RecordFile> _file;
  std::deque<Entry> _queue;
};

}  // namespace ravelo
