#pragma once

#include <memory>

namespace ravelo {

class TextField;

// Labels that count down to the next free turn of the wheel of fortune, for as long as they exist. They are
// empty while there is one.
class TimerFreeSpin {
 public:
  static void initTimerText(const std::shared_ptr<TextField>& label);
};

}  // namespace ravelo
