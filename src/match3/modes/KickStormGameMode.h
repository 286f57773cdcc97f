#pragma once

#include "match3/modes/SpreadingGameMode.h"

namespace ravelo {

// Storms of one colour. Full-grown ones swallow the drops beside them; young ones grow first.
class StormBehavior final : public SpreadingBehavior {
 public:
  struct Kind {
    ObjectType rootType;
    ObjectType young, grown;  // the same for storms that do not grow
  };
  static constexpr Kind BLACK{ObjectType::BLACK_STORM, ObjectType::BLACK_STORM, ObjectType::BLACK_STORM};
  static constexpr Kind WHITE{ObjectType::WHITE_STORM, ObjectType::WHITE_STORM_1, ObjectType::WHITE_STORM_2};

  StormBehavior(Match3Logic& level, const Kind& kind) : SpreadingBehavior(level), _kind(kind) {}

 private:
  bool isOwnKind(ObjectType type) const override { return traits(type).rootType == _kind.rootType; }
  void expand(ActionStep& step) override;
  void grow(ActionStep& step);
  void spread(ActionStep& step);
  std::vector<BlockerModel*> youngBesideGrown() const;

  const Kind& _kind;
};

// Clear every storm.
class KickStormGameMode final : public SpreadingGameMode {
 public:
  explicit KickStormGameMode(Match3Logic& level);

  LevelType type() const override { return LevelType::CLEAN_CELLS; }
  void onEndUserMove(ActionStep& step) override;
  int weighMove(const DropsBaseData& move) const override;
  int weighFireFlyTarget(const CellModel& cell) const override;

 private:
  int countGoals() const override;

  StormBehavior _blackStorms, _whiteStorms;
};

}  // namespace ravelo
