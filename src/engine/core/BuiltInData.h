#pragma once

#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Documents that stand in the program itself, so that they are there before any file or server: the built-in
// configuration, the settings of each platform, the first texts and screens. They come from content/.
class BuiltInData {
 public:
  BuiltInData();

  // A copy of one's own; missing if there is no such document.
  static Value get(std::string_view name);

 private:
  Value _documents;
};

}  // namespace ravelo
