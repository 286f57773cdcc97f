#include "ui/text/FontManager.h"

#include <string>

#include "engine/core/Framework.h"
#include "engine/log/Debug.h"
#include "platform/assets/AssetManager.h"
#include "platform/text/Fonts.h"
#include "platform/text/TextField.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

namespace {

constexpr std::string_view FLYING_DIGITS = "scorenumber";

// They are cut out of a picture.
bool hasFlyingDigits() {
  Fonts& fonts = Framework::fonts();
  if (fonts.has(FLYING_DIGITS)) return true;
  const auto picture = Framework::assetManager().getTexture(FLYING_DIGITS);
  const auto description = Framework::assetManager().getXml("scorenumber_fnt");
  if (!picture || !description) return false;
  const std::string problem = fonts.addBitmapFont(FLYING_DIGITS, *picture, *description);
  if (!problem.empty()) Debug::error(problem);
  return problem.empty();
}

// Such letters are lost on the dark board without a light rim.
bool isDark(Color color) {
  return 0.3 * redOf(color) + 0.6 * greenOf(color) + 0.1 * blueOf(color) < 128;
}

}  // namespace

std::shared_ptr<TextField> FontManager::createLabel(double width, double height, std::string_view text,
                                                    double size, Color color, std::string_view font) {
  TextFormat format;
  format.font = font;
  format.size = size;
  format.color = color;
  format.bold = font == "Proba Pro";
  auto label = std::make_shared<TextField>(Framework::fonts(), width, height, text, format);
  label->setAutoScale(true);
  SBuilder::localizeFont(*label);
  return label;
}

std::shared_ptr<TextField> FontManager::createLabelForFlyText(std::string_view text, Color color) {
  constexpr double WIDTH = 150, HEIGHT = 80;
  TextFormat format;
  format.size = 36;
  format.color = color;
  format.outline = 3.5;
  if (isDark(color)) format.outlineColor = WHITE;
  if (hasFlyingDigits()) {
    format.font = FLYING_DIGITS;
  } else {
    format.font = "Enter Sansman";
    format.bold = true;
  }
  auto label = std::make_shared<TextField>(Framework::fonts(), WIDTH, HEIGHT, text, format);
  label->setPivot(WIDTH / 2, HEIGHT / 2);
  label->setTouchable(false);
  return label;
}

}  // namespace ravelo
