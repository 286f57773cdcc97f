#include "ui/text/TimerLife.h"

#include <string>

#include "account/lives/Lives.h"
#include "base/StringUtils.h"
#include "engine/core/Run.h"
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

TimerLife& self() {
  return Run::get<TimerLife>();
}

}  // namespace

void TimerLife::initTimerText(const std::shared_ptr<TextField>& liveText,
                              const std::shared_ptr<TextField>& timeText,
                              const std::shared_ptr<TextField>& timeDescriptionText) {
  pause();
  for (const auto& label :
       {std::pair{liveText, &showCount}, {timeText, &showTime}, {timeDescriptionText, &showDescription}})
    self()._labels.emplace_back(label);
  Lives::instance().changed.addListener(self(), &TimerLife::update);
  self().update();
}

void TimerLife::update() {
  std::erase_if(_labels, [](const auto& label) { return label.first.expired(); });
  for (const auto& [label, show] : _labels)
    show(*label.lock());
}

void TimerLife::removeTimerText(const std::shared_ptr<TextField>& liveText,
                                const std::shared_ptr<TextField>& timeText,
                                const std::shared_ptr<TextField>& timeDescriptionText) {
  auto& labels = self()._labels;
  for (const auto& text : {liveText, timeText, timeDescriptionText}) {
    const auto bound = std::ranges::find_if(labels, [&](auto& label) { return label.first.lock() == text; });
    if (text && bound != labels.end()) labels.erase(bound);
  }
}

void TimerLife::pause() {
  self().silence();
}

void TimerLife::stopTimer() {
  pause();
  self()._labels.clear();
}

}  // namespace ravelo
