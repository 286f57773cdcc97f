#include "ui/text/FontManager.h"

#include <string>

#include "engine/core/Framework.h"
#include "platform/text/TextField.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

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
  format.font = "Enter Sansman";
  format.size = 36;
  format.color = color;
  format.bold = true;
  format.outline = 3.5;
  auto label = std::make_shared<TextField>(Framework::fonts(), WIDTH, HEIGHT, text, format);
  label->setPivot(WIDTH / 2, HEIGHT / 2);
  label->setTouchable(false);
  return label;
}

}  // namespace ravelo
