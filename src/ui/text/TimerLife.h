#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "base/Lifetime.h"

namespace ravelo {

class TextField;

// Labels that show the player's lives, and the time to the next one, for as long as they exist.
class TimerLife : public Lifetime {
 public:
  // How many there are; the time left; and what that time is, "Next life in" or "Unlimited lives for". Any of
  // them may be missing.
  static void initTimerText(const std::shared_ptr<TextField>& liveText,
                            const std::shared_ptr<TextField>& timeText,
                            const std::shared_ptr<TextField>& timeDescriptionText = nullptr);
  static void removeTimerText(const std::shared_ptr<TextField>& liveText,
                              const std::shared_ptr<TextField>& timeText,
                              const std::shared_ptr<TextField>& timeDescriptionText = nullptr);
  static void pause();      // they stay as they are until the next one comes
  static void stopTimer();  // forgets them all

 private:
  using Show = void (*)(TextField&);
  void update();

  std::vector<std::pair<std::weak_ptr<TextField>, Show>> _labels;
};

}  // namespace ravelo
