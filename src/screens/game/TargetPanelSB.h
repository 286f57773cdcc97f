#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "match3/events/Match3Event.h"
#include "screens/game/TargetIconSB.h"
#include "ui/layout/WrapperSB.h"

namespace ravelo {

class BattleGameMode;
class CollectorGameMode;
class GameModeBase;

// How far the player is towards the goal of the level. This one has a single counter.
class TargetPanelSB : public WrapperSB, public Lifetime {
 public:
  // The panel that belongs to the mode of the level on the screen. The others of the game screen vanish.
  static std::unique_ptr<TargetPanelSB> create(const std::shared_ptr<Container>& screen);

  TargetPanelSB(std::shared_ptr<Container> root, const GameModeBase& mode);

  // Where a collected piece flies to: a colour or a kind of drop. Or none.
  virtual std::shared_ptr<Node> getTargetIcon(std::string_view name = {}) const;
  // What the tutorial leaves uncovered.
  virtual std::vector<std::shared_ptr<Node>> getTargetForMask() const { return {root()}; }
  void dispose() override;

 protected:
  explicit TargetPanelSB(std::shared_ptr<Container> root);
  std::shared_ptr<Container> part(std::string_view path) const { return getDialogElement<Container>(path); }

 private:
  void onUpdateTargets(const Match3Event& event);
  virtual void update(const Match3Event& event);

  std::optional<TargetIconSB> _target;
};

// One counter for each thing to collect, up to three.
class TargetPanelCollectorSB final : public TargetPanelSB {
 public:
  TargetPanelCollectorSB(std::shared_ptr<Container> root, const CollectorGameMode& mode);
  std::shared_ptr<Node> getTargetIcon(std::string_view name) const override;

 private:
  void update(const Match3Event& event) override;
  std::vector<TargetIconSB> _targets;
};

// Two sides race, each with a counter and a bar.
class TargetPanelBattleSB final : public TargetPanelSB {
 public:
  static constexpr double PROGRESS_SIZE = 230;  // how far a bar goes

  TargetPanelBattleSB(std::shared_ptr<Container> root, const BattleGameMode& mode);
  std::shared_ptr<Node> getTargetIcon(std::string_view name) const override;
  std::vector<std::shared_ptr<Node>> getTargetForMask() const override;

 private:
  struct Side {
    TargetIconSB counter;
    std::vector<std::string_view> colors;
    std::weak_ptr<Node> bar;
    double startX = 0, way = 0;

    void update(int count);
  };
  Side makeSide(std::string_view side, const std::vector<std::string_view>& colors, int goal,
                double way) const;
  void update(const Match3Event& event) override;

  Side _left, _right;
};

}  // namespace ravelo
