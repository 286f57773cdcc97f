#include "ui/text/MoneyField.h"

#include <cmath>

#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr double COUNTING_TIME = 0.6;

}  // namespace

void MoneyField::initField(const std::shared_ptr<TextField>& label) {
  if (!label) return;
  const auto shown = std::make_shared<double>(Framework::user().Money());
  const auto show = [&text = *label, shown](double money) {
    *shown = money;
    text.setText(Text::fromNumber(std::round(money)));
  };
  const auto count = [&text = *label, shown, show] {
    auto& clock = frames();
    clock.removeTweens(text);
    clock.tween(text, COUNTING_TIME, Ease::IN_OUT)
        ->to([shown] { return *shown; }, show, Framework::user().Money());
  };
  label->setAutoScale(true);
  Framework::user().Money.changed.addListener(*label, count);
  show(*shown);
}

}  // namespace ravelo
