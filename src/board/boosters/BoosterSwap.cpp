#include "board/boosters/BoosterSwap.h"

#include "board/scene/BubbleMain.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "platform/display/Node.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

BoosterSwap::~BoosterSwap() {
  choose(std::nullopt);
}

std::string_view BoosterSwap::name() const {
  return nameOf(BoosterType::SWAP);
}

std::string_view BoosterSwap::soundUse() const {
  return SoundNames::MOVE_RIGHT;
}

// Where a drop could be taken. Once there is a first one: that one, and what it can change places with.
std::vector<FieldCoord> BoosterSwap::select(FieldCoord cell) const {
  const FieldModel& field = _scene.level().field();
  if (!field.getCell(cell)->isEnabledForMoveFrom()) return {};
  if (!_from || _from->isSameCell(cell)) return {cell};
  return field.canSwap(*_from, cell) ? std::vector{cell} : std::vector<FieldCoord>();
}

bool BoosterSwap::isReady(FieldCoord cell) {
  if (_from && !_from->isSameCell(cell)) return true;
  choose(_from ? std::nullopt : std::optional(cell));
  return false;
}

// It has worked when the two have changed places, before anything comes of it.
void BoosterSwap::action(FieldCoord cell, const std::function<void()>& whenUsed) {
  _scene.level().swapForFree(*_from, cell);
  _scene.level().animator().push(whenUsed);
}

void BoosterSwap::choose(std::optional<FieldCoord> from) {
  if (_mark) _mark->removeFromParent(true);
  _from = from;
  _mark = _from ? _scene.views().effects().markForSwap(*_from) : nullptr;
}

}  // namespace ravelo
