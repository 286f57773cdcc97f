#pragma once

#include <memory>

#include "board/view/FadingLayer.h"
#include "match3/board/FieldCoord.h"

namespace ravelo {

class FieldView;

// All that lies on the board, in layers. The camera moves it; the window through which one sees it stays
// where it is. The board's frame shows round it. Where the board goes on outside, the next cells fade out,
// with all that lies on them.
class FieldContainer : public Container {
 public:
  static constexpr double WINDOW = 576, BORDER = 64;

  FieldContainer();
  void setX(double x) override;
  void setY(double y) override;
  void lookAt(FieldCoord target);            // at once, with that cell in the middle of the window
  static Point placeFor(FieldCoord target);  // where it stands then

  // From the bottom to the top. The board view, with the drops, comes between ground and marks.
  Container& ground() const { return *_ground; }
  void setField(const std::shared_ptr<FieldView>& field);
  Container& marks() const { return *_marks; }  // what belongs to cells but lies over the drops
  Container& air() const { return *_air; }      // effects, which may leave the window

  // How far cells and frame reach.
  void setBoard(const Rectangle& board);

 private:
  void moveWindow();

  const std::shared_ptr<FadingLayer> _ground, _marks;
  const std::shared_ptr<Container> _air;
  std::shared_ptr<FieldView> _field;
  Rectangle _board;
};

}  // namespace ravelo
