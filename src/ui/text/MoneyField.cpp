#include "ui/text/MoneyField.h"

#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "platform/text/TextField.h"

namespace ravelo {

void MoneyField::initField(const std::shared_ptr<TextField>& label) {
  if (!label) return;
  const auto show = [&text = *label] { text.setText(Text::fromNumber(Framework::user().Money())); };
  label->setAutoScale(true);
  Framework::user().Money.changed.addListener(*label, show);
  show();
}

}  // namespace ravelo
