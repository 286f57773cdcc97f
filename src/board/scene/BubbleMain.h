#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include "board/input/CursorController.h"
#include "board/view/GameViewConfig.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {

class ActionViewProcessor;
class BoosterManager;
class DelayedCall;
class DropsHelper;
class EndGameManager;
class LevelScreen;
class PreViewCamera;
struct Match3Event;

// The scene of one level, from its making to its end: rules, board and the player's finger. The screen around
// it decides when each part of the beginning comes:
//
//   BubbleMain scene(Userlevels::getLevelConfig(12), info, *gameField, *this);
//   scene.startCameraPreView(alive([this] { showGoal(); }));
//   scene.startGame();  // once the player has read the goal
//
// GameModelConfig leads to the level from the constructor on, so panels are built after it. A moves log that
// was loaded (MovesLog::runLog) plays by itself.
class BubbleMain : public Lifetime {
 public:
  BubbleMain(std::unique_ptr<LevelConfig> config, const LevelInfo& info, Container& parent,
             LevelScreen& screen);
  ~BubbleMain();  // at any moment, also in the middle of a cascade

  // Shows the whole board, then calls.
  void startCameraPreView(std::function<void()> onComplete);
  // Drops begin to fall, the boosters that were chosen come, and the player may move.
  void startGame();
  // After moves were bought and added, with the specials that came with them.
  void resumeLostGame(std::span<const SpecElementVO> specElements);
  // Won, lost or out of moves; it may still be shown how that came.
  bool isOver() const;
  // Gives the level up. Once it is over, only the rest of its show is left out.
  void surrender();

  // For those who try levels out.
  void setMovesTo(int moves = 1);
  void makeWin();

  // Whether the board takes the player's moves. The screen hears of it as LOCK_GAME_FIELD_GUI.
  bool weCanMove() const { return _weCanMove; }
  void setWeCanMove(bool canMove);

  // Back to swapping drops, with none chosen.
  void resetCursorToDefault();
  CursorController& cursor() { return _cursor; }
  BoosterManager& boosters() const { return *_boosters; }

  Match3Logic& level() const { return _level; }
  GameViewConfig& views() { return _views; }
  DropsHelper& dropsHelper() const { return *_dropsHelper; }
  EndGameManager& endGameManager() const { return *_endGameManager; }
  LevelScreen& screen() const { return _screen; }

  // Plays the next entry of a loaded moves log. False when there is none, or it doesn't fit the board.
  bool makeMoveFromLog();

 private:
  void end();
  void onStartBooster(const std::string& code);
  void waitForUserMove();
  void openWhenIdle();
  void skipShow();
  void stopWaiting();
  void onBeginMove(const Match3Event& event);
  void onEndMove(const Match3Event& event);
  void onRightMoveEnd(const Match3Event& event);
  void onEndGame(const Match3Event& event);

  Match3Logic& _level;
  LevelScreen& _screen;
  const std::shared_ptr<Container> _board;
  GameViewConfig _views;
  ActionViewProcessor* _processor = nullptr;  // the level's; none once it has ended
  std::unique_ptr<PreViewCamera> _preView;
  std::unique_ptr<DropsHelper> _dropsHelper;
  std::unique_ptr<EndGameManager> _endGameManager;
  std::shared_ptr<ICursorTool> _swapper;
  CursorController _cursor;
  std::unique_ptr<BoosterManager> _boosters;
  std::shared_ptr<DelayedCall> _moveFromLog;  // the next one, while the board waits
  std::shared_ptr<DelayedCall> _skipShow;     // while a move plays
  bool _weCanMove = false;
};

}  // namespace ravelo
