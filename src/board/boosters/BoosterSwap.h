#pragma once

#include <memory>
#include <optional>

#include "board/boosters/BoosterBase.h"

namespace ravelo {

class Node;

// Lets two neighbours change places, whether or not they match: the first tap chooses one, the second the
// other. A second tap on the first one takes it back.
class BoosterSwap final : public BoosterBase {
 public:
  explicit BoosterSwap(BubbleMain& scene) : BoosterBase(scene) {}
  ~BoosterSwap() override;

  std::string_view name() const override;
  std::string_view soundUse() const override;
  std::vector<FieldCoord> select(FieldCoord cell) const override;
  bool isReady(FieldCoord cell) override;
  void action(FieldCoord cell, const std::function<void()>& whenUsed) override;

 private:
  void choose(std::optional<FieldCoord> from);

  std::optional<FieldCoord> _from;
  std::shared_ptr<Node> _mark;  // on the first
};

}  // namespace ravelo
