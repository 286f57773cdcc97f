#pragma once

#include <functional>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// The reminders that a phone's system shows at their time, whether the game runs or not. Each build for a
// phone brings its own; other devices have none.
class SystemReminders {
 public:
  virtual ~SystemReminders() = default;

  virtual std::string_view system() const = 0;  // "ios", "android"
  // Takes what this system's kit wants to know: LocalNotification writes it. Above 0 if the reminder will
  // come.
  virtual int plan(const Value& reminder) = 0;
  virtual void cancel(int notificationId) = 0;
  virtual void cancelAll() = 0;  // with those that are on the screen

  // The player has opened one: {type, notificationId, isAppActive, payload}. Called between two frames.
  std::function<void(const Value& report)> onOpened;
};

}  // namespace ravelo
