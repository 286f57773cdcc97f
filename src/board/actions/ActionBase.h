#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/Lifetime.h"
#include "board/actions/ActionFactories.h"
#include "board/effects/BoardEffects.h"
#include "match3/actions/ActionData.h"
#include "platform/time/Ease.h"

namespace ravelo {

class ActionViewProcessor;
class FieldView;
class GameViewConfig;
class ItemView;
class Match3Logic;
class Node;
class Tween;

// One record on its way over the screen. The record counts (score, goals, moves) when the action is over, and
// then the animator may go on.
//
// What an action shows is written in a function for its kind, which ActionFactories finds. The function
// starts movements on the views and says how long they take:
//
//   void swap(ActionBase& action) {
//     ...
//     action.after(action.duration(), [&action] { settle(action); });
//   }
//
// The action is over when all that it waits for has come, and at once when it waits for nothing. It waits for
// times and effects, never for views: one that is missing, or vanishes, must not hold up the level.
class ActionBase : public Lifetime, public std::enable_shared_from_this<ActionBase> {
 public:
  using Callback = std::function<void()>;

  ActionBase(ActionViewProcessor& player, StepRef step, const ActionData& played);

  // For the processor. Locked, it holds back the next step, or, where it flies to the goal, only what follows
  // the last one.
  void lock();
  void unlock();
  void start();
  void stop();  // ends without a word; what it has put on the screen goes

  // For the functions that play records.
  const ActionData& record;
  FieldCoord from() const { return {record.fromX, record.fromY}; }
  FieldCoord to() const { return {record.toX, record.toY}; }
  std::vector<FieldObjectData> targetsByDistance() const;  // the one nearest to its cell first
  bool isFirstOfItsKind() const;                           // among the records that start together
  double duration() const;                                 // a quarter of a second; less in a long cascade

  // A movement of a node. Never wait for it: it ends where the node does.
  std::shared_ptr<Tween> tween(Node& node, double seconds, Ease curve = Ease::LINEAR) const;
  // Waits some seconds.
  void after(double seconds, Callback then = nullptr);
  // Waits until what this returns is called. Whoever gets it has to call it, whatever is missing.
  Callback waitFor(Callback then = nullptr);
  // When all has come that it waits for, just before the record counts.
  void whenDone(Callback then);
  // After that, and also when the level is closed before: for pictures and sounds that would stay.
  void atEnd(Callback clean);

  // The record's points rise from a cell; none where there are none.
  void showScore(FieldCoord cell, ItemColor color) const { showScore(centerOf(cell), color); }
  void showScore(Point place, ItemColor color) const;  // in board pixels
  // Copies of a sound may overlap, though not more than a few. Records that are not shown are silent.
  void playSound(std::string_view name, int maxParallelSounds = 5) const;
  // At a moment of its own, so that equal ones don't add up.
  void playSoundSoon(std::string_view name, int maxParallelSounds = 5) const;
  void playSoundUntilEnd(std::string_view name, int loop = 0);

  // What it plays on.
  Match3Logic& level() const;
  GameViewConfig& views() const;
  FieldView& field() const;
  std::shared_ptr<ItemView> dropAt(FieldCoord cell) const;  // none where none is to be seen
  BoardEffects& effects() const;

  // How fast everything on the board moves: 1, unless somebody tries out other speeds.
  static double& speedFactor();

 private:
  void onPartComplete();
  void clean();

  ActionViewProcessor& _player;
  const StepRef _step;  // keeps the record
  const ActionTraits _traits;
  int _waiting = 0;
  bool _isStopped = false;
  std::vector<Callback> _whenDone, _atEnd;
};

}  // namespace ravelo
