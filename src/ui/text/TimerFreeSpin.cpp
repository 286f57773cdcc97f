#include "ui/text/TimerFreeSpin.h"

#include "account/wheel/WheelController.h"
#include "base/StringUtils.h"
#include "platform/text/TextField.h"

namespace ravelo {

void TimerFreeSpin::initTimerText(const std::shared_ptr<TextField>& label) {
  if (!label) return;
  const auto show = [&text = *label](const Event&) {
    const int time = WheelController::instance().timeToFreeSpin();
    text.setText(time > 0 ? StringUtils::getTextTime(time) : "");
  };
  label->addEventListener(NodeEvent::ENTER_FRAME, label->listener(show));
}

}  // namespace ravelo
