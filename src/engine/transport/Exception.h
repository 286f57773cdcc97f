#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Tells the makers of the game that something went wrong which the game can't mend: the game server gets what
// happened, and the log up to then. Only the first report of a run goes out, since what follows is mostly its
// consequence. Before the server is known it waits.
//
//   Exception("fonts", "FontManager can not found font with name: " + name);
class Exception {
 public:
  // `type` names the kind of failure; `data` goes out in place of the log.
  Exception(std::string_view type, std::string_view definition, const Value& e = {}, const Value& data = {});
  // With a caught error: the log then shows where it was thrown.
  Exception(std::string_view type, std::string_view definition, const std::exception& e,
            const Value& data = {});

  // The configuration has come.
  static void onServerKnown();

 private:
  struct Reports;
  struct Error;  // as it is sent, and as the log shows it

  static void report(std::string_view type, std::string_view definition, const Error& error,
                     const Value& data);
  static std::string describe(std::string_view definition, const Error& error);  // for the game's own log
  static void sendException(Value report);
};

}  // namespace ravelo
