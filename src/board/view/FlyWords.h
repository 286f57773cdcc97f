#pragma once

#include <memory>
#include <string_view>

#include "match3/catalogue/ItemColor.h"
#include "platform/display/Container.h"

namespace ravelo {

class Match3Logic;

// Points and words of praise that rise over the board. They are placed in the window, and stay when the
// camera moves.
class FlyWords : public Container {
 public:
  FlyWords() { setTouchable(false); }

  // Points that come close to others join them. Close to a word they aren't shown.
  void score(int points, ItemColor color, Point place);
  // "combo_3", "combo_5", "combo_7" or "shuffle". One word at a time.
  void show(std::string_view key);

  // A long cascade is praised when the move is over: the last match tells how many there were.
  void setCascade(int matches) { _cascade = matches; }
  void showCascade(const Match3Logic& level);

 private:
  int _cascade = 0;  // 0: nothing to praise
  std::weak_ptr<Node> _word;
};

}  // namespace ravelo
