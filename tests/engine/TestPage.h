#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/Json.h"
#include "platform/native/Page.h"

namespace ravelo {

// A web page around the game. It remembers what the game calls, and answers as the test wants.
struct TestPage : Page {
  Value call(std::string_view function, const Value& arguments) override {
    if (function == "zebDebugAddString") return log += arguments[0].toText() + "\n";
    called.push_back(std::string(function) + Json::write(arguments));
    const auto found = functions.find(function);
    return found == functions.end() ? nullptr : found->second(arguments);
  }
  void addCallback(std::string_view name, Function function) override {
    game[std::string(name)] = std::move(function);
  }

  // The page calls the game; missing if the game has no such function.
  Value callGame(const std::string& name, const Value& arguments = Value::list()) {
    return game.contains(name) ? game[name](arguments) : Value();
  }

  std::map<std::string, Function, std::less<>> functions;  // of the page
  std::map<std::string, Function> game;                    // what the game has given it
  std::vector<std::string> called;
  std::string log;  // the game's
};

}  // namespace ravelo
