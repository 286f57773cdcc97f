#pragma once

#include <string_view>

namespace ravelo {

class Match3EventDispatcher;

// The rules' line to the game's log. Whoever keeps the log listens to DEBUG_MESSAGE; nothing here ever
// stops or changes a level.
namespace Match3Debug {
constexpr std::string_view INFO_MESSAGE = "[INFO]";
constexpr std::string_view WARNING_MESSAGE = "[WARNING]";
constexpr std::string_view ERROR_MESSAGE = "[ERROR]";

void approve(Match3EventDispatcher& bus, bool value, std::string_view message);  // an error when false
void error(Match3EventDispatcher& bus, std::string_view message);
void warning(Match3EventDispatcher& bus, std::string_view message);
void log(Match3EventDispatcher& bus, std::string_view message);
}  // namespace Match3Debug

}  // namespace ravelo
