#pragma once

#include <functional>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// The web page around the game, where there is one. Its scripts and the game call each other by name, always
// between two frames. A device without a page has none of this.
class Page {
 public:
  using Function = std::function<Value(const Value& arguments)>;

  virtual ~Page() = default;
  // Runs a function of the page and returns its result; null if the page has none of that name.
  virtual Value call(std::string_view function, const Value& arguments) = 0;
  // Gives the page a function of the game. A later one replaces an earlier one of the same name.
  virtual void addCallback(std::string_view name, Function function) = 0;
};

}  // namespace ravelo
