#include "board/boosters/BoosterSwap.h"

#include "board/scene/BubbleMain.h"
#include "board/view/DropsCellSelector.h"
#include "match3/board/FieldModel.h"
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
  return field.canSwap(*_from, cell) ? std::vector{*_from, cell} : std::vector<FieldCoord>();
}

bool BoosterSwap::isReady(FieldCoord cell) {
  if (_from && !_from->isSameCell(cell)) return true;
  choose(_from ? std::nullopt : std::optional(cell));
  return false;
}

void BoosterSwap::action(FieldCoord cell) {
  _scene.level().swapForFree(*_from, cell);
}

void BoosterSwap::choose(std::optional<FieldCoord> from) {
  DropsCellSelector& selector = _scene.views().selector();
  if (_from) selector.clearSelection(*_from);
  _from = from;
  if (_from) selector.startSelectAnimation(*_from);
}

}  // namespace ravelo
