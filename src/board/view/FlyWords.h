#pragma once

#include <string_view>

#include "match3/catalogue/ItemColor.h"
#include "platform/display/Container.h"

namespace ravelo {

class Match3Logic;

// Points and words of praise that rise from the board.
class FlyWords : public Container {
 public:
  void score(int points, ItemColor color, Point place);
  void show(std::string_view key);

  // A long cascade is praised when the move is over: the last match tells how many there were.
  void setCascade(int matches) { _cascade = matches; }
  void showCascade(const Match3Logic& level);

 private:
  int _cascade = 0;  // 0: nothing to praise
  std::weak_ptr<Node> _word;
};

}  // namespace ravelo
