#pragma once

#include <memory>

#include "base/Lifetime.h"
#include "board/view/GameViewConfig.h"
#include "platform/geometry/Point.h"

namespace ravelo {

class ActionViewProcessor;
class Event;
struct LevelInfo;

// One level in play, from its making to its end: the board in its window, and the player's finger on it.
class LevelBoard : public Lifetime {
 public:
  LevelBoard(const LevelInfo& info, Container& parent, GameScreenHooks& screen);
  ~LevelBoard();

  // Drops begin to fall, and the player may move.
  void start();

 private:
  void end();
  void onTouch(const Event& event);
  void swap(FieldCoord from, FieldCoord to);

  const std::shared_ptr<Container> _window;
  GameViewConfig _views;
  ActionViewProcessor* _processor = nullptr;  // the level's; none once it has ended
  bool _isHeld = false;
  Point _grip;  // where the press began, in board pixels
};

}  // namespace ravelo
