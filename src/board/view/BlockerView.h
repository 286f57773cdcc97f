#pragma once

#include "board/view/BaseView.h"

namespace ravelo {

class Image;

// Whatever lies over or under the drops. It has a picture for each life that is left.
class BlockerView : public BaseView {
 public:
  // Thin ice lets one guess what is hidden below it: a HIDDEN_TARGET, a HIDDEN_FLY or nothing.
  BlockerView(GameViewConfig& views, const FieldObjectData& data, ObjectType hidden = ObjectType::NONE);

  void redraw() override;
  std::string idleName() const override;
  void dispose() override;

  void spawn();                // comes into being
  void grow(ObjectType type);  // gets stronger
  // Is hit, and shows what is left of it.
  void transform(ObjectType type, double seconds);
  void takeDamage() override;

 private:
  void hideAnimation(double seconds) override;
  void playFirst(std::string_view frames);
  void drawBottom();
  bool isHiddenObject() const;  // large, under the board: each cell is a window on it

  const ObjectType _hidden;
  std::shared_ptr<Image> _bottom;  // the part that lies under the drop
  std::weak_ptr<Node> _entrance;   // plays in place of the picture
};

}  // namespace ravelo
