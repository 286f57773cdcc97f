#include "board/view/DropsCellSelector.h"

#include <algorithm>
#include <cstdlib>
#include <numbers>
#include <string>
#include <utility>

#include "board/effects/AnimationParser.h"
#include "board/effects/Pictures.h"
#include "board/view/BoardSpace.h"
#include "board/view/FieldView.h"
#include "engine/core/Framework.h"
#include "engine/log/Debug.h"
#include "match3/board/FieldModel.h"
#include "match3/matching/DropsComboData.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

constexpr double QUARTER_TURN = std::numbers::pi / 2;
constexpr double STIR_SECONDS = 1;
constexpr double PICKED_SCALE = 1.1, PICK_SECONDS = 0.1;

void log(const std::vector<FieldCoord>& cells, const DropsBaseData& move) {
  std::string text;
  for (const FieldCoord cell : cells)
    text += (text.empty() ? "" : "; ") + textOf(cell);
  Debug::log("SelectHint: cells [" + text + "], moveFrom [" + textOf(move.moveFrom) + "], moveTo [" +
             textOf(move.moveTo) + "]");
}

}  // namespace

// Marks.

std::shared_ptr<Node> DropsCellSelector::mark(const char* texture, FieldCoord cell) {
  return Pictures::put(_field.getLayerByZOrder(FieldView::SELECTION_LAYER), texture, centerOf(cell));
}

void DropsCellSelector::startSelectAnimation(FieldCoord cell) {
  clearSelection();
  const CellModel* model = _model.getCell(cell);
  if (!model || model->closed) return;
  const auto target = mark("cell_target", cell);
  frames().tween(*target, 0.8)->to(Property::SCALE, 0.9).to(Property::ALPHA, 0.2).repeat(0, true);
  _mark = target;

  if (const auto drop = _field.getItemFromCell(cell.x, cell.y); drop && drop->currentImage()) {
    _picked = drop->currentImage();
    _growth = frames().tween(*drop->currentImage(), PICK_SECONDS, Ease::OUT);
    _growth->to(Property::SCALE, PICKED_SCALE);
  }
}

void DropsCellSelector::clearSelection() {
  if (const auto node = std::exchange(_mark, {}).lock()) node->removeFromParent(true);
  frames().remove(std::exchange(_growth, nullptr));
  const auto picture = std::exchange(_picked, {}).lock();
  // One that is on its way already takes care of its size.
  if (picture && !frames().hasTweens(*picture))
    frames().tween(*picture, PICK_SECONDS, Ease::OUT)->to(Property::SCALE, 1);
}

void DropsCellSelector::highlight(const std::vector<FieldCoord>& cells) {
  if (cells == _highlighted) return;
  _highlighted = cells;
  for (const auto& old : std::exchange(_highlights, {}))
    if (const auto node = old.lock()) node->removeFromParent(true);
  for (const FieldCoord cell : cells)
    _highlights.push_back(mark("cell_selection", cell));
}

void DropsCellSelector::transformBackLight(FieldCoord cell, double seconds) {
  const auto light = mark("cell_selection", cell);
  frames().tween(*light, seconds)->to(Property::ALPHA, 0).ownedBy(*light).onComplete([&node = *light] {
    node.removeFromParent(true);
  });
}

// The hint.

void DropsCellSelector::selectHint(const DropsBaseData& move) {
  clearHint();
  std::vector<FieldCoord> cells;
  for (const int index : move.cells)
    cells.push_back(_model.cellAt(index).getCoordinate());
  log(cells, move);
  for (const FieldCoord cell : cells)
    if (std::abs(cell.x - move.moveFrom.x) + std::abs(cell.y - move.moveFrom.y) == 1)
      bob(move.moveFrom, cell);
    else
      wobble(cell);
  frame(cells);
}

// Sides that two of the cells share lie inside, and are left out.
void DropsCellSelector::frame(const std::vector<FieldCoord>& cells) {
  constexpr FieldCoord SIDES[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  for (const FieldCoord cell : cells)
    for (const FieldCoord side : SIDES) {
      const FieldCoord beside{cell.x + side.x, cell.y + side.y};
      if (std::ranges::find(cells, beside) != cells.end()) continue;
      const auto piece =
          AnimationParser::get({.name = "select_effect"}, _frameLayer, edgeOf(cell, side.x, side.y));
      piece->setRotation(side.y ? QUARTER_TURN : 0);
      _pieces.push_back(piece);
    }
}

void DropsCellSelector::bob(FieldCoord from, FieldCoord to) {
  constexpr double WAY = 16;
  const FieldCoord step{to.x - from.x, to.y - from.y};
  if (const auto drop = _field.getItemFromCell(from.x, from.y)) {
    const double x = from.x * CELL_SIZE, y = from.y * CELL_SIZE;
    const auto tween = frames().tween(*drop, STIR_SECONDS, Ease::OUT_BOUNCE);
    tween->to(Property::X, x + WAY * step.x).to(Property::Y, y + WAY * step.y).repeat(0, true);
    _stirring.push_back({drop, tween, x, y});
  }

  const auto glow = Pictures::put(_field.getLayerByZOrder(FieldView::GLOW_LAYER), "swap_glow_effect",
                                  edgeOf(from, step.x, step.y));
  glow->setRotation(step.y > 0 ? 0 : step.y < 0 ? 2 * QUARTER_TURN : -step.x * QUARTER_TURN);
  glow->setScale(1.3);
  glow->setAlpha(0.6);
  frames().tween(*glow, STIR_SECONDS)->to(Property::ALPHA, 1).repeat(0, true);
  _pieces.push_back(glow);
}

void DropsCellSelector::wobble(FieldCoord cell) {
  const auto drop = _field.getItemFromCell(cell.x, cell.y);
  const auto image = drop ? drop->currentImage() : nullptr;
  if (!image) return;
  const auto tween = frames().tween(*image, STIR_SECONDS, Ease::OUT_BOUNCE);
  tween->to(Property::SCALE, 1.1).to(Property::ROTATION, std::numbers::pi / 72).repeat(0, true);
  _stirring.push_back({image, tween, image->x(), image->y()});
}

void DropsCellSelector::clearHint() {
  for (const auto& piece : std::exchange(_pieces, {}))
    if (const auto node = piece.lock()) node->removeFromParent(true);
  for (const Stirring& stirring : std::exchange(_stirring, {})) {
    frames().remove(stirring.tween);
    const auto node = stirring.node.lock();
    if (!node) continue;
    node->setPosition(stirring.x, stirring.y);
    node->setScale(1);
    node->setRotation(0);
  }
}

}  // namespace ravelo
