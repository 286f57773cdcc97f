#pragma once

#include <span>
#include <vector>

#include "match3/events/Match3Event.h"
#include "match3/modes/GameModeBase.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

// Blockers that fight back: they spread at the end of every move in which none of their kind was hit.
class SpreadingBehavior : public GameListener {
 public:
  void tryToExpand(ActionStep& step);

  void onSuccessfulSwitch(ItemModel&, ItemModel&, ActionStep&) override { _armed = true; }
  void onBlockerHit(BlockerModel& blocker, ActionStep&) override;

 protected:
  explicit SpreadingBehavior(Match3Logic& level);
  ~SpreadingBehavior() = default;

  virtual bool isOwnKind(ObjectType type) const = 0;
  virtual void expand(ActionStep& step) = 0;

  // The cells beside a blocker, in the order in which it reaches for them.
  std::vector<CellModel*> cellsBeside(FieldCoord coord) const;
  // Of several drops a random one, but of the first kind in the list that any of them has.
  ItemModel* choosePrey(std::vector<ItemModel*>& drops, std::span<const ObjectType> kinds);

  Match3Logic& _level;
  SeededRand _random;  // its own, from the level's seed: several behaviours draw the same numbers

 private:
  bool _armed = false;
};

// What the modes share whose goal is to clear blockers that spread: the goal counts down, and up again.
class SpreadingGameMode : public GameModeBase {
 public:
  int initialCount() const override { return _initialCount; }
  int targetCount() const override { return 0; }
  int currentCount() const override { return _count; }
  int remainCount() const override { return _count; }
  void onEndUserMove(ActionStep&) override { endGame(); }

 protected:
  // The records that raise and lower the count come with these two events.
  SpreadingGameMode(Match3Logic& level, Match3EventType spawned, Match3EventType hit);

  virtual int countGoals() const = 0;

 private:
  void beginGame() override;
  // How near a lost game came to its goal is taken from the best of all moves: each ends like the game.
  void endGame() override;
  void onSpawn(const Match3Event& event);
  void onHit(const Match3Event& event);
  void changeCount(int change);

  int _count = 0, _initialCount = 0;
};

}  // namespace ravelo
