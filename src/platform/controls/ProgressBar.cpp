#include "platform/controls/ProgressBar.h"

#include <algorithm>

namespace ravelo {

void ProgressBar::setFill(const std::shared_ptr<Node>& fill) {
  if (fill->parent() != this) addChild(fill);
  _fill = fill;
  _fullWidth = fill->width();
  setValue(_value);
}

void ProgressBar::setValue(double value) {
  _value = value > 0 ? std::min(value, 1.0) : 0;
  const auto fill = _fill.lock();
  if (!fill) return;
  // The ends of a fill are round: it begins as a dot.
  fill->setVisible(_value > 0);
  fill->setWidth(std::max(_fullWidth * _value, std::min(_fullWidth, fill->height())));
}

}  // namespace ravelo
