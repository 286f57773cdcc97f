#include "ui/text/TimerLife.h"

#include <string>

#include "account/lives/Lives.h"
#include "base/StringUtils.h"
#include "engine/locale/Locale.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

void showCount(TextField& label) {
  const auto& lives = Lives::instance();
  const bool isUnlimited = lives.isUnlimited();
  label.setFont(isUnlimited ? "Verdana" : "Enter Sansman");  // the title font has no such sign
  label.setBold(isUnlimited);
  label.setText(isUnlimited ? "∞" : std::to_string(lives.count()));
}

void showTime(TextField& label) {
  const auto& lives = Lives::instance();
  label.setText(lives.isFull() && !lives.isUnlimited() ? Locale::T("map_lives_full")
                                                       : StringUtils::getTextTime(lives.timeLeft()));
}

void showDescription(TextField& label) {
  label.setText(Locale::T(Lives::instance().isUnlimited() ? "shop_lives_timer_unlim" : "shop_lives_timer"));
}

void follow(const std::shared_ptr<TextField>& label, void (*show)(TextField&)) {
  if (!label) return;
  Lives::instance().changed.addListener(*label, [&text = *label, show] { show(text); });
  show(*label);
}

}  // namespace

void TimerLife::initTimerText(const std::shared_ptr<TextField>& liveText,
                              const std::shared_ptr<TextField>& timeText,
                              const std::shared_ptr<TextField>& timeDescriptionText) {
  follow(liveText, showCount);
  follow(timeText, showTime);
  follow(timeDescriptionText, showDescription);
}

}  // namespace ravelo
