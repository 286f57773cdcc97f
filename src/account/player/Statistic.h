#pragma once

#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Who plays on what: for analytics.
class Statistic {
 public:
  static Value profile();

  // The device's model and system, as far as the platform tells; filled at start.
  static void getMobileData();
  static std::string device_os();
  static std::string device_model();
  static std::string device_type();
  static std::string modelOfApple(std::string_view identifier);  // "iPad4,1"; "" for an unknown one

  static int userTimeZone();  // whole hours east of UTC: the player's midnight hangs on it
  static int Age();           // of the player, 0 if unknown
  static int checkDob();      // the year of birth, 0 if unknown
  static int getUserAgeFromYear(int year);
  static double getUserScreen();  // the diagonal in inches

 private:
  std::string _os, _model, _type;
};

}  // namespace ravelo
