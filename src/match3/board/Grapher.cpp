#include "match3/board/Grapher.h"

#include <functional>
#include <limits>
#include <queue>
#include <utility>

#include "match3/board/FieldModel.h"
#include "match3/level/Portal.h"

namespace ravelo {

namespace {

constexpr int UNREACHED = std::numeric_limits<int>::max();
constexpr int NO_PARENT = -1;

// Mist carries; open water, drops and whatever blocks or locks the cell have to be overcome.
int costOf(const CellModel& cell) {
  if (cell.closed) return Grapher::CLOSED;
  int cost = (cell.flooded ? 0 : 1) + (cell.item ? 1 : 0);
  for (const BlockerModel* blocker : cell.blockers)
    if (blocker->traits().blocker || blocker->traits().antiMove) cost += blocker->lives;
  return cost;
}

template <class Function>
void forEachNeighbor(const FieldModel& field, const CellModel& cell, Function function) {
  for (const Direction side : {Direction::RIGHT, Direction::DOWN, Direction::LEFT, Direction::UP})
    if (const CellModel* neighbor = field.getCell(cell.x + dx(side), cell.y + dy(side))) function(*neighbor);
  for (const Portal* portal : cell.portals())
    function(*field.getCell(*portal->connection));
}

}  // namespace

Grapher::Grapher(const FieldModel& field) : _field(field) {
  for (const CellModel& cell : field.cells())
    _costs.push_back(costOf(cell));
}

int Grapher::getCost(FieldCoord cell) const {
  return _costs[static_cast<std::size_t>(_field.getCell(cell)->index)];
}

// Of equally cheap ways the one found first stays; cells of equal weight are searched in row order.
void Grapher::search(FieldCoord from) {
  const auto at = [](std::vector<int>& values, int cell) -> int& {
    return values[static_cast<std::size_t>(cell)];
  };
  _weights.assign(_costs.size(), UNREACHED);
  _parents.assign(_costs.size(), NO_PARENT);

  using Entry = std::pair<int, int>;  // weight, cell
  std::priority_queue<Entry, std::vector<Entry>, std::greater<>> queue;
  const int start = _field.getCell(from)->index;
  at(_weights, start) = 0;
  queue.push({0, start});
  while (!queue.empty()) {
    const auto [weight, index] = queue.top();
    queue.pop();
    if (weight > at(_weights, index)) continue;  // a cheaper way has been found since
    forEachNeighbor(_field, _field.cellAt(index), [&, parent = index, base = weight](const CellModel& next) {
      const int cost = at(_costs, next.index);
      if (cost == CLOSED || base + cost >= at(_weights, next.index)) return;
      at(_weights, next.index) = base + cost;
      at(_parents, next.index) = parent;
      queue.push({base + cost, next.index});
    });
  }
}

int Grapher::getPathCost(FieldCoord to) const {
  const int weight = _weights[static_cast<std::size_t>(_field.getCell(to)->index)];
  return weight == UNREACHED ? 0 : weight;
}

std::vector<FieldCoord> Grapher::getPath(FieldCoord to) const {
  std::vector<FieldCoord> path;
  for (int cell = _field.getCell(to)->index; cell != NO_PARENT;
       cell = _parents[static_cast<std::size_t>(cell)])
    path.push_back(_field.cellAt(cell).getCoordinate());
  return path;
}

}  // namespace ravelo
