#pragma once

#include <exception>
#include <string>

namespace ravelo {

// What an error says of itself: "std::runtime_error: No such level".
std::string describeError(const std::exception& error);

// The calls that led to where an error was thrown, the innermost first, one a line. Empty if they are not
// known: on systems that tell nothing, and for all but the last error of this thread.
//
// "ravelo+0x1a2b3c" is a place in the program. With the same build, addr2line -Cfe ravelo 0x1a2b3c names it.
std::string stackOf(const std::exception& error);

}  // namespace ravelo
