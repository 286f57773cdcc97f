#pragma once

#include "platform/controls/Button.h"

namespace ravelo {

// A button that is on or off. Its child "mark" shows while it is on.
class CheckBox : public Button {
 public:
  static constexpr std::string_view CHANGED = "changed";  // by the player

  explicit CheckBox(Fonts& fonts);

  bool isChecked() const { return _isChecked; }
  void setChecked(bool checked);

 private:
  void onTriggered();

  bool _isChecked = false;
};

}  // namespace ravelo
