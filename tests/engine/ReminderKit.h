#pragma once

#include <map>
#include <string>
#include <utility>

#include "platform/native/SystemReminders.h"

namespace ravelo {

// A phone's kit, which shows nothing.
struct ReminderKit : SystemReminders {
  explicit ReminderKit(std::string kit) : name(std::move(kit)) {}
  std::string_view system() const override { return name; }
  int plan(const Value& reminder) override {
    planned[reminder["notificationId"].toInt()] = reminder;
    return 40 + reminder["notificationId"].toInt();
  }
  void cancel(int id) override { planned.erase(id); }
  void cancelAll() override { planned.clear(); }

  const std::string name;
  std::map<int, Value> planned;
};

}  // namespace ravelo
