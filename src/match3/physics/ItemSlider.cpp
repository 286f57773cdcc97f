#include "match3/physics/ItemSlider.h"

#include <array>

#include "match3/actions/ActionDataFactories.h"
#include "match3/board/FieldModel.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

namespace {

bool isObstructed(const CellModel* cell) {
  return cell && (cell->hasIdleItem() || cell->blocked || cell->closed || cell->antimove);
}

bool hasIdleDropBehind(const CellModel& cell) {
  const CellModel* behind = cell.getTileBehind();
  return behind && !behind->antimove && !behind->blocked && behind->hasIdleItem();
}

// A drop slips aside when its way ahead is taken. If another one rests behind it, the cell beside it has to
// be taken too, unless a pipe begins or ends here.
bool canSlide(const CellModel& from, Neighbor side) {
  return isObstructed(from.getTileInFront()) &&
         (isObstructed(from.neighbor(side)) || !from.portals().empty() || !hasIdleDropBehind(from));
}

bool canSlideTo(const CellModel& from, const CellModel& to) {
  if (from.neighbor(Neighbor::NORTH_WEST) == &to && canSlide(from, Neighbor::LEFT)) return true;
  return from.neighbor(Neighbor::NORTH_EAST) == &to && canSlide(from, Neighbor::RIGHT);
}

}  // namespace

ItemSlider::ItemSlider(FieldModel& field, SeededRand& random)
    : _field(field), _random(random), _seen(field.fieldSizeX * field.fieldSizeY) {}

void ItemSlider::makeItemsSlide(ActionStep& step) {
  _emptyCells.clear();
  _field.vacant().forEachWithout(_field.moving(),
                                 [this](int cell) { _emptyCells.push_back(&_field.cellAt(cell)); });
  if (_emptyCells.size() > 1) VectorUtils::shuffle(_emptyCells, _random);
  for (std::size_t i = 0; i < _emptyCells.size(); ++i) {
    CellModel& to = *_emptyCells[i];
    if (!isTarget(to)) continue;
    std::array<CellModel*, 4> ready;
    std::uint32_t count = 0;
    for (CellModel* feeder : to.getTilesLeadingToSelfBySlide())
      if (feeder->isEnabledForMoveFrom() && canSlideTo(*feeder, to)) ready[count++] = feeder;
    if (count == 0) continue;

    CellModel& from = *ready[count == 1 ? 0 : _random.nextInt(count)];
    _field.moveDrop(from, to);
    ActionDataFactories::makeMove(from, to, _field, DropActionType::MOVE_DIAGONAL, step);
    _emptyCells.push_back(&from);
  }
}

bool ItemSlider::isTarget(const CellModel& cell) {
  return cell.isEmpty() && !cell.closed && !cell.antimove && !cell.inMove && !cell.spawn() &&
         !willDropFallInto(cell);
}

// Goes up the stream until it meets a drop or a source. Cells may feed each other in a ring.
bool ItemSlider::willDropFallInto(const CellModel& cell) {
  _seen.clear();
  _upstream.assign(1, &cell);
  for (std::size_t i = 0; i < _upstream.size(); ++i)
    for (const CellModel* feeder : _upstream[i]->getTilesLeadingToSelfByFall()) {
      if (feeder->blocked || feeder->antimove || _seen.has(feeder->index)) continue;
      if (feeder->item || feeder->spawn()) return true;
      _seen.add(feeder->index);
      _upstream.push_back(feeder);
    }
  return false;
}

}  // namespace ravelo
