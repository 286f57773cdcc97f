#pragma once

#include <memory>

#include "platform/display/Container.h"

namespace ravelo {

class FieldView;

// All that lies on the board, in layers. The camera moves it; the window through which one sees it stays
// where it is. A little of the board's frame shows round the window, and lights may; drops never do.
class FieldContainer : public Container {
 public:
  static constexpr double WINDOW = 576, BORDER = 32, BIG_BORDER = 64;

  FieldContainer();
  void setX(double x) override;
  void setY(double y) override;

  // From the bottom to the top. The board view, with the drops, comes between ground and marks.
  Container& ground() const { return *_ground; }
  void setField(const std::shared_ptr<FieldView>& field);
  Container& marks() const { return *_marks; }  // what belongs to cells but lies over the drops
  Container& air() const { return *_air; }      // effects, which may leave the window

 private:
  void moveWindow();

  const std::shared_ptr<Container> _ground, _marks, _air;
  std::shared_ptr<FieldView> _field;
};

}  // namespace ravelo
