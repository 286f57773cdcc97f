#pragma once

#include <memory>

#include "platform/display/Container.h"

namespace ravelo {

// Shows how far something has come. One of its children is the fill, which grows to the right.
class ProgressBar : public Container {
 public:
  // The fill as it looks when all is done. It becomes a child unless it is one.
  void setFill(const std::shared_ptr<Node>& fill);

  double value() const { return _value; }
  void setValue(double value);  // 0 to 1

 private:
  std::weak_ptr<Node> _fill;
  double _fullWidth = 0;
  double _value = 1;
};

}  // namespace ravelo
