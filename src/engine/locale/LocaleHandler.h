#pragma once

#include <string_view>

#include "base/Value.h"

namespace ravelo {

class Node;

// Some typefaces lack the letters of some languages: tells which to take instead.
class LocaleHandler {
 public:
  LocaleHandler();

  // By the typeface's name in layouts, then by language: {name}.
  static void init(Value fontTable);
  static Value getFontData(std::string_view font, std::string_view language);  // null: it stays as it is

  // Hook of the layout builder for whatever it has made from a token.
  static void localize(Node& object, std::string_view text, const Value& parameters,
                       std::string_view language);

 private:
  Value _fonts;
};

}  // namespace ravelo
