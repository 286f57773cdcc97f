#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// The game's log. Each value becomes a line with its level and the time of day; values that are no text are
// dumped. The log stays in memory, since support requests and error reports carry it, and a page around the
// game gets a copy. So auth keys are blanked and players' ids shortened before a line is kept.
class Debug {
 public:
  template <class... Values>
  static void log(const Values&... values) {
    (write("[LOG]", Value(values), true), ...);
  }
  template <class... Values>
  static void warn(const Values&... values) {
    (write("[WARNING]", Value(values), false), ...);
  }
  template <class... Values>
  static void error(const Values&... values) {
    (write("[ERROR]", Value(values), false), ...);
  }
  template <class... Values>
  static void fatal(const Values&... values) {
    (write("[FATAL]", Value(values), false), ...);
  }

  // A text as it may be kept and sent.
  static std::string withoutSecrets(std::string_view text);

  static std::string getAllLog(std::string_view separator = "\r\n");

  // Where lines go besides the memory; nowhere unless set.
  static void setOutput(std::function<void(std::string_view line)> output);

  // A text log of its own for tools.
  template <class... Values>
  static void superLog(const Values&... values) {
    (appendSuperLog(Value(values)), ...);
  }
  static std::string getSuperLog();
  static void clearSuperLog();

 private:
  static void write(std::string_view tag, const Value& value, bool numbersAsTheyAre);
  static std::string addDebugPrefix(std::string_view type, std::string_view text);
  static void tracer(std::string line);
  static void appendSuperLog(const Value& value);

  std::deque<std::string> _lines;
  std::size_t _size = 0;  // bytes of all lines
  std::function<void(std::string_view)> _output;
  std::string _superLog;
};

}  // namespace ravelo
