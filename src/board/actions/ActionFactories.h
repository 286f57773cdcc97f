#pragma once

#include <string_view>

namespace ravelo {

class ActionBase;
struct ActionData;

// How a record plays.
struct ActionTraits {
  void (*play)(ActionBase& action);
  std::string_view sound = {};  // begins with it
  // Its object flies to the goal panel: the next steps go on meanwhile, and only the end of the move waits.
  bool isFlight = false;
};

// Knows it by the record's kind; hits and mixes differ by the type of what goes off.
namespace ActionFactories {
ActionTraits find(const ActionData& record);
}

}  // namespace ravelo
