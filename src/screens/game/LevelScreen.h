#pragma once

#include <functional>
#include <memory>

#include "base/Lifetime.h"
#include "board/view/GameViewConfig.h"
#include "platform/geometry/Point.h"

namespace ravelo {

class ActionViewProcessor;
class TextField;
struct Match3Event;

// A level in play: the board, and beside it the moves, the score and what is left of the goal.
class LevelScreen : public GameScreenHooks, public Lifetime {
 public:
  // The callback comes when the level is over, reported, and the player has read how it went.
  LevelScreen(int level, std::function<void()> onEnd);
  ~LevelScreen() override;

  void showWinNotice(std::function<void()> onHide) override;
  std::shared_ptr<Node> goalIcon(std::string_view name) override;
  Container& flightLayer() override { return *_overlay; }

 private:
  void buildPanel();
  void refreshPanel();
  void onTouch(const Event& event);
  void swap(FieldCoord from, FieldCoord to);
  void onGameEnd(const Match3Event& event);

  const int _level;
  std::function<void()> _onEnd;
  std::shared_ptr<Container> _scene, _board, _overlay;
  std::shared_ptr<TextField> _moves, _score, _goal;
  GameViewConfig _views;
  ActionViewProcessor* _processor = nullptr;  // the level's, as long as it plays
  bool _isHeld = false;
  Point _grip;  // where the press began, in board pixels
};

}  // namespace ravelo
