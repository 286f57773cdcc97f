#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "base/Lifetime.h"
#include "match3/catalogue/Vocabulary.h"
#include "match3/turn/GameCommunicator.h"

namespace ravelo {

class CellModel;
class DamageMap;
class Match3Logic;
class StoneBehavior;
struct DropsBaseData;
struct LevelVariantsConfig;
struct Match3Event;

// The goal of a level: moves, score, stars, and when the player has won or lost. By itself it is the plain
// mode, whose goal is the first star's score.
//
// A mode of its own is one file: it derives from this, overrides what differs, registers its behaviours on
// the communicator in its constructor, and gets a row in GameModeFactory.cpp. Hints, fire-flies and scores
// ask the questions below and know no mode; content/data/README.md lists who does.
class GameModeBase : public GameListener, public Lifetime {
 public:
  explicit GameModeBase(Match3Logic& level);
  virtual ~GameModeBase();
  // By the type of the level.
  static std::unique_ptr<GameModeBase> create(Match3Logic& level);

  virtual LevelType type() const { return LevelType::ON_SCORE; }

  // Moves and score.
  int movesLeft() const { return _moves; }
  int movesLimit() const;
  int steps() const { return _steps; }  // accepted swaps
  int score() const { return _score; }
  bool hasMove() const { return _moves > 0; }
  void setMoves(int moves) { _moves = moves; }
  void setScore(int score) { _score = score; }
  void addMoves(int count, std::function<void()> callback = nullptr);  // negative: takes them away
  int stars() const;

  // The goal. Panels show the counts.
  virtual int targetCount() const;
  virtual int currentCount() const { return _score; }
  virtual int remainCount() const { return targetCount() - currentCount(); }
  // What there was to do at the start, for reports: some goals count down and have no total.
  virtual int initialCount() const { return targetCount(); }
  bool isWin() const { return remainCount() <= 0; }
  bool isLost() const { return !hasMove(); }

  // How near a lost game came to its goal.
  bool isSoClose() const;
  int targetValue() const { return _finishTargetPoints; }
  double targetPercent() const;  // not a number when there was nothing to do

  // What the rules tell a mode, with the step that it may add to.
  virtual void onEndUserMove(ActionStep&) {}  // the board has come to rest, not only after a move
  virtual void collectModel(const DamageMap* /*its own; none in a mix*/, BaseModel&, ActionStep&) {}
  virtual void transformModel(ItemModel&, ObjectType /*toType, or NONE*/, ItemColor, ActionStep&) {}
  // For every destroyed splash maker: with whom it was hit, why, and by whose blast.
  virtual void targetDamage(BaseModel&, ActionStep&, std::span<BaseModel* const> /*siblings*/,
                            const DamageInfo&, const BaseModel* /*parent*/) {}

  // What others ask.
  virtual bool isTarget(const BaseModel&) const { return false; }  // fire-flies follow it when it moves
  virtual int weighMove(const DropsBaseData&) const { return 0; }  // bonus of a possible match as a hint
  // How much a cell is worth to a fire-fly; 0 leaves it at 1, or at 0 for an empty cell. The first call for
  // a new target is prepareFireFlyTargets.
  virtual void prepareFireFlyTargets(FieldCoord /*from*/) {}
  virtual int weighFireFlyTarget(const CellModel&) const { return 0; }

  void onSuccessfulSwitch(ItemModel& master, ItemModel& slave, ActionStep& step) override;

 protected:
  virtual void beginGame();  // the board is filled
  virtual void endGame();
  virtual int calcTargetPoints() const;  // the work between the player and the goal

  // Helpers that several modes share.
  static bool hasRandomBlocker(const CellModel& cell);  // a block, a lock or a stone
  int weighObstacles(const DropsBaseData& move) const;  // 50 for each obstacle on and beside a match

  Match3Logic& _level;
  const LevelVariantsConfig& _variant;
  std::vector<ObjectType> _targetsRootType;  // what the goal consists of
  int _startTargetPoints = 0, _finishTargetPoints = 2147483647;

 private:
  void onAddScore(const Match3Event& event);
  void onFieldInitCompleted(const Match3Event&) { beginGame(); }
  void onEndGame(const Match3Event&) { endGame(); }

  std::unique_ptr<StoneBehavior> _stoneBehavior;
  int _moves, _steps = 0, _score = 0;
};

}  // namespace ravelo
