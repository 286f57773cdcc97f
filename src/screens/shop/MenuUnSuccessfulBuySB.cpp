#include "screens/shop/MenuUnSuccessfulBuySB.h"

#include "account/billing/BillingProcessor.h"
#include "engine/locale/Locale.h"
#include "screens/shop/MenuSuccessfulBuySB.h"

namespace ravelo {

void MenuUnSuccessfulBuySB::initialize() {
  setText("title|txt_title", Locale::T(_title));
  setText("description|txt_message", Locale::T(_message));
  if (_product) setPicture("counter|icon", MenuSuccessfulBuySB::pictureOf(*_product));
  animationButton(*onClick("BTN_GREEN", &MenuUnSuccessfulBuySB::tryAgain).container());
}

void MenuUnSuccessfulBuySB::tryAgain() {
  hide();
  if (_product) BillingProcessor::requestBuy(_product, _quantity);
}

}  // namespace ravelo
