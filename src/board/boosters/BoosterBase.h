#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "match3/board/FieldCoord.h"

namespace ravelo {

class BubbleMain;

// A booster in the player's hand: where it can be used, and what happens then.
class BoosterBase {
 public:
  // None for a code that is no booster of the board.
  static std::shared_ptr<BoosterBase> create(BubbleMain& scene, std::string_view code);
  virtual ~BoosterBase() = default;

  virtual std::string_view name() const = 0;
  virtual std::string_view soundUse() const = 0;

  // The cells that it would reach from a cell. None: it can't be used there.
  virtual std::vector<FieldCoord> select(FieldCoord cell) const = 0;
  // False when the first tap only prepares it.
  virtual bool isReady(FieldCoord /*cell*/) { return true; }
  // Hands the board to the rules, which spend no move for it. Calls when it counts as used, or never if the
  // level is left before.
  virtual void action(FieldCoord cell, const std::function<void()>& whenUsed) = 0;

 protected:
  explicit BoosterBase(BubbleMain& scene) : _scene(scene) {}

  BubbleMain& _scene;
};

}  // namespace ravelo
