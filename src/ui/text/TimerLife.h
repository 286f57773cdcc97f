#pragma once

#include <memory>

namespace ravelo {

class TextField;

// Labels that show the player's lives, and the time to the next one, for as long as they exist.
class TimerLife {
 public:
  // How many there are; the time left; and what that time is, "Next life in" or "Unlimited lives for". Any of
  // them may be missing.
  static void initTimerText(const std::shared_ptr<TextField>& liveText,
                            const std::shared_ptr<TextField>& timeText,
                            const std::shared_ptr<TextField>& timeDescriptionText = nullptr);
};

}  // namespace ravelo
