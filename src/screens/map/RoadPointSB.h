#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "ui/layout/UISpriteSB.h"

namespace ravelo {

class Image;

// A level on the map: a button with its number and the stars that the player has won there. Right after a
// win, the level that was won shows its stars one by one, and the next one lights up.
class RoadPointSB : public UISpriteSB {
 public:
  enum class State : std::uint8_t {
    LONG,      // was open before
    LOCK,      // can't be played yet
    CAN_PLAY,  // has just been opened by a win
    PASSED,    // has just been won
  };

  explicit RoadPointSB(int level);

  int level() const { return _level; }
  State state() const { return _state; }

  void playAnimationCompleteRoad(int star);

  // Opens what leads into a level: its own dialog, or that of lives if none is left.
  static void offer(int level);

 private:
  static constexpr int STARS = 3;

  static State stateOf(int level);
  std::shared_ptr<Image> addGlow();  // beneath the button
  void addLight();
  void lightUp();
  void addFriend();
  void showStars(int count);
  void onTouch(const Event& event);
  void open();

  const int _level;
  const State _state;
  std::shared_ptr<Node> _button, _base;
  std::array<std::shared_ptr<Node>, STARS> _stars;
  std::array<double, STARS> _starScales{};
  std::int64_t _pressedAt = -1;  // milliseconds; none while nobody presses it
};

}  // namespace ravelo
