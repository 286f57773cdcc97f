#pragma once

#include <string>

#include "base/Value.h"
#include "screens/admin/AdminControls.h"

namespace ravelo {

// Rewrites the ice of old level files, whose cells name what lies in them: of several blocks, one over the
// other, it makes one.
class ParseLevel : public AdminSprite {
 public:
  static ParseLevel& getInstance() { return Run::get<ParseLevel>(); }
  ParseLevel();

  // All else, and levels of other forms, stay as they are.
  static void convert(const Value& level);

 private:
  void open();
  void save();

  Value _level;  // the last one that was opened
  std::string _name;
};

}  // namespace ravelo
