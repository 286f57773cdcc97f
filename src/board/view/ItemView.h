#pragma once

#include "board/view/BaseView.h"

namespace ravelo {

// A drop. Its animal comes to life now and then, or all the time, where the frames for it are there.
class ItemView : public BaseView {
 public:
  ItemView(GameViewConfig& views, const FieldObjectData& data);

  void redraw() override;
  void setColor(ItemColor color);
  std::string idleName() const override;
  std::shared_ptr<Node> makeIdlePicture() const;  // a copy, as it looks now, centred on (0, 0)

  // Moves into the cell where its match makes a special, glowing.
  void combine(double seconds, int toX, int toY);
  // Is new: large for a moment.
  void pop();
  // Hops from now on: it is about to go off.
  void charge();
  void takeDamage() override;

  FieldCoord spawnCell() const { return _spawnCell; }  // where it came onto the board

 private:
  void hideAnimation(double seconds) override;

  const FieldCoord _spawnCell;
  bool _isCharged = false;
};

}  // namespace ravelo
