#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "base/Lifetime.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

class Container;
class Event;
class Node;

// How the wheel of fortune moves: it turns calmly until somebody wants a prize, hurries then, and comes to
// rest with the sector under the pointer that it was told. The pointer ticks over the pegs between the
// sectors.
//
//   WheelView view(content, seed);
//   view.spin();                                      // the button was pressed
//   view.setWinSlot(3, alive([this] { showPrize(); }));  // the server has answered
class WheelView : public Lifetime {
 public:
  // The layout says what turns: "wheel", its first sector under "wheel_selector". Where inside a sector it
  // stops is drawn from the seed.
  WheelView(const std::shared_ptr<Container>& ui, std::uint32_t seed);

  void run();   // calmly, from wherever it is
  void spin();  // in a hurry
  // Slots count from 0.
  void setWinSlot(int slot, std::function<void()> whenResting);

  // Darkens it, to show something before it.
  void setDisable(bool disable);

 private:
  void onFrame(const Event& event);
  double wantedPace() const;
  void slowDown();
  void turnTo(double rotation);
  void showShade();

  const std::shared_ptr<Node> _wheel, _spokes, _selector, _center;
  SeededRand _rand;

  // Angles are radians, speeds radians a frame.
  double _speed = 0;
  double _pace = 1;  // how much faster than usual time passes for the wheel
  double _target = 0;
  double _arc = 0;    // from where it began to slow down to the target; 0: not yet
  double _shade = 0;  // 1: dark
  int _lastSector = 0;
  bool _isMoving = true, _isHurrying = false;
  std::function<void()> _whenResting;
};

}  // namespace ravelo
