#include "board/view/FieldOverlays.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

#include "board/view/BoardSpace.h"
#include "board/view/FieldView.h"
#include "match3/board/FieldModel.h"
#include "match3/board/Grapher.h"
#include "match3/level/GameFieldData.h"
#include "match3/turn/Match3Logic.h"
#include "platform/display/Quad.h"
#include "platform/text/TextField.h"
#include "ui/text/FontManager.h"

namespace ravelo {

namespace {

constexpr int OVERLAY_LAYER = 300;  // above everything
constexpr Color GREEN = 0x00FF00, DARK = 0x000000;
constexpr std::string_view SPAWN_LABEL = "spawn";

// Fills a cell.
std::shared_ptr<TextField> makeLabel(const std::string& text, Color color) {
  auto label = FontManager::createLabel(CELL_SIZE, CELL_SIZE, text, 16, color, "Verdana");
  label->setBold(true);
  label->setTouchable(false);
  if (color != DARK) label->setGlow(DARK, 2);
  return label;
}

void addLabel(Container& layer, FieldCoord cell, const std::string& text, Color color) {
  layer.addChild(makeLabel(text, color))->setPosition(cell.x * CELL_SIZE, cell.y * CELL_SIZE);
}

template <class Function>
void forEachDrop(const FieldView& field, const FieldModel& model, Function function) {
  for (const CellModel& cell : model.cells())
    if (const auto drop = field.getItemFromCell(cell.x, cell.y)) function(*drop);
}

std::vector<FieldCoord> findCheapestPath(const Match3Logic& level, Grapher& graph) {
  std::vector<FieldCoord> path;
  int cost = 0;
  for (const CellModel& cell : level.field().cells()) {
    if (!cell.item || cell.item->type != ObjectType::BUBBLE) continue;
    graph.search(cell.getCoordinate());
    for (const FieldCoord out : level.gdata().bubbleOutPoints) {
      const int found = graph.getPathCost(out);
      if (found <= 0 || (cost > 0 && found >= cost)) continue;
      cost = found;
      path = graph.getPath(out);
    }
  }
  return path;
}

void drawStep(Container& layer, FieldCoord from, FieldCoord to) {
  const auto lengthOf = [](int cells) { return std::max(std::abs(cells) * CELL_SIZE, 2.0); };
  const auto line =
      layer.addChild(std::make_shared<Quad>(lengthOf(to.x - from.x), lengthOf(to.y - from.y), GREEN));
  const Point middle = (centerOf(from) + centerOf(to)) * 0.5;
  line->alignPivot();
  line->setPosition(middle.x, middle.y);
}

}  // namespace

std::shared_ptr<Container> FieldOverlays::makeLayer() const {
  auto layer = _field.getLayerByZOrder(OVERLAY_LAYER).addChild(std::make_shared<Container>());
  layer->setTouchable(false);
  return layer;
}

void FieldOverlays::showGrid() {
  hidePathFinder();
  hideSpawnGrid();
  if (_grid) return;
  _grid = makeLayer();
  for (const CellModel& cell : _level.field().cells())
    addLabel(*_grid, cell.getCoordinate(), "[" + textOf(cell.getCoordinate()) + "]", WHITE);
}

void FieldOverlays::hideGrid() {
  if (const auto grid = std::exchange(_grid, nullptr)) grid->removeFromParent(true);
}

void FieldOverlays::showSpawnGrid() {
  hidePathFinder();
  hideGrid();
  hideSpawnGrid();
  _isSpawnGridVisible = true;
  forEachDrop(_field, _level.field(), [](ItemView& drop) {
    drop.addChild(makeLabel("[" + textOf(drop.spawnCell()) + "]", WHITE))->name = SPAWN_LABEL;
  });
}

void FieldOverlays::hideSpawnGrid() {
  _isSpawnGridVisible = false;
  forEachDrop(_field, _level.field(), [](ItemView& drop) {
    if (const auto label = drop.childNamed(SPAWN_LABEL)) label->removeFromParent(true);
  });
}

void FieldOverlays::showPathFinder() {
  hideGrid();
  hidePathFinder();
  _path = makeLayer();
  Grapher graph(_level.field());
  const std::vector<FieldCoord> path = findCheapestPath(_level, graph);
  for (std::size_t i = 1; i < path.size(); ++i)
    drawStep(*_path, path[i - 1], path[i]);
  for (const CellModel& cell : _level.field().cells())
    if (const int cost = graph.getCost(cell.getCoordinate()); cost != Grapher::CLOSED)
      addLabel(*_path, cell.getCoordinate(), std::to_string(cost), DARK);
}

void FieldOverlays::hidePathFinder() {
  if (const auto path = std::exchange(_path, nullptr)) path->removeFromParent(true);
}

}  // namespace ravelo
