#include "platform/controls/CheckBox.h"

namespace ravelo {

CheckBox::CheckBox(Fonts& fonts) : Button(fonts) {
  addEventListener(TRIGGERED, listener(&CheckBox::onTriggered));
}

void CheckBox::setChecked(bool checked) {
  _isChecked = checked;
  if (const auto mark = childNamed("mark")) mark->setVisible(checked);
}

void CheckBox::onTriggered() {
  setChecked(!_isChecked);
  dispatchEventWith(CHANGED);
}

}  // namespace ravelo
