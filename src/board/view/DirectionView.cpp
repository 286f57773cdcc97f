#include "board/view/DirectionView.h"

#include <numbers>
#include <utility>

#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr double STEP_SECONDS = 0.2;   // from cell to cell
constexpr double ARROW_SECONDS = 0.8;  // half of it to appear, half to fade
constexpr double ARROW_WAY = 64;

}  // namespace

DirectionView::DirectionView(const FieldModel& field, double interval) : _field(field), _interval(interval) {}

void DirectionView::enableFlow() {
  if (!_nextFlow) waitForFlow();
}

void DirectionView::disableFlow() {
  frames().remove(std::exchange(_nextFlow, nullptr));
}

void DirectionView::waitForFlow() {
  _nextFlow = frames().delayCall(_interval, alive([this] {
                                   startFlow();
                                   waitForFlow();
                                 }));
}

void DirectionView::startFlow() {
  const auto cells = _field.cells();
  _paths.assign(cells.size(), 0);
  _lastPath = 0;
  _isReached.assign(cells.size(), false);
  _front.clear();
  std::vector<const CellModel*> sources;
  for (const CellModel& cell : cells)
    if (cell.spawn() && !cell.closed) sources.push_back(&cell);
  for (const CellModel* source : sources)
    makePath(*source);
  for (const CellModel* source : sources)
    flowInto(*source);
  if (!std::exchange(_isFlowing, true)) waitForStep();
}

void DirectionView::waitForStep() {
  frames().delayCall(STEP_SECONDS, alive([this] { stepFront(); }));
}

void DirectionView::stepFront() {
  if (_front.empty()) {
    _isFlowing = false;
    return removeChildren(true);
  }
  waitForStep();
  for (const CellModel* cell : std::exchange(_front, {})) {
    const CellModel* next = cell->getTileInFront();
    if (next && pathOf(*next) == pathOf(*cell)) flowInto(*next);
    for (const Neighbor side : {Neighbor::NORTH_EAST, Neighbor::NORTH_WEST}) {
      const CellModel* beside = cell->neighbor(side);
      if (!beside || beside->closed || pathOf(*beside)) continue;
      makePath(*beside);
      flowInto(*beside);
    }
  }
}

// As far as a drop falls from here, or to where another path begins.
void DirectionView::makePath(const CellModel& start) {
  const int path = ++_lastPath;
  for (const CellModel* cell = &start; cell && !cell->closed && !pathOf(*cell); cell = cell->getTileInFront())
    pathOf(*cell) = path;
}

void DirectionView::flowInto(const CellModel& cell) {
  const auto index = static_cast<std::size_t>(cell.index);
  if (!_isReached[index]) _front.push_back(&cell);
  _isReached[index] = true;
  showArrow(cell);
}

// Only where a drop could set out.
void DirectionView::showArrow(const CellModel& cell) {
  const CellModel* next = cell.getTileInFront();
  if (!next || next->closed || cell.closed || !cell.item || cell.blocked) return;
  const Point start = centerOf(cell.getCoordinate());
  const auto arrow = Pictures::put(*this, "cell_direction", start);
  arrow->setPivot(arrow->pivotX(), 2 * arrow->pivotY() - HALF_CELL_SIZE);
  arrow->setRotation(-static_cast<int>(cell.direction) * std::numbers::pi / 2);
  arrow->setAlpha(0);
  frames()
      .tween(*arrow, ARROW_SECONDS)
      ->to(Property::X, start.x + dx(cell.direction) * ARROW_WAY)
      .to(Property::Y, start.y + dy(cell.direction) * ARROW_WAY);
  frames().tween(*arrow, ARROW_SECONDS / 2)->to(Property::ALPHA, 1).repeat(2, true);
}

int& DirectionView::pathOf(const CellModel& cell) {
  return _paths[static_cast<std::size_t>(cell.index)];
}

}  // namespace ravelo
