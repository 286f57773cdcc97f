#include "screens/shop/MenuSuccessfulBuySB.h"

#include <string>

#include "board/view/Assets.h"

namespace ravelo {

namespace {

// A pack with one thing in it stands for that thing.
const Product& contentOf(const Product& product) {
  return product.type == "pack" && product.products().size() == 1 ? product.products().front() : product;
}

int countOf(const Product& product) {
  const auto& content = contentOf(product);
  const bool isOneThing = content.type == "life" || content.type == "coins" ||
                          (content.type == "boosters" && content.notRandom().size() == 1);
  return isOneThing || content.total > 1 ? content.total : content.coins();
}

}  // namespace

std::string MenuSuccessfulBuySB::pictureOf(const Product& product) {
  const auto& content = contentOf(product);
  if (content.type == "life") return "heart_icon_big";
  if (content.type == "boosters" && content.notRandom().size() == 1)
    return Assets::getBoosterIcon(content.notRandom().front().second.type);
  return {};
}

void MenuSuccessfulBuySB::initialize() {
  const int count = _product ? countOf(*_product) : 0;
  setVisible("counter|TXT_COUNT", count > 0);
  setText("counter|TXT_COUNT", "+" + std::to_string(count));
  if (_product) setPicture("counter|icon", pictureOf(*_product));
  animationButton(*onClick("BTN_GREEN", &MenuSuccessfulBuySB::hide).container());
}

}  // namespace ravelo
