#include "board/view/DropsCellSelector.h"

#include <cstdlib>
#include <numbers>

#include "board/effects/BoardEffects.h"
#include "board/view/FieldView.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "match3/matching/DropsComboData.h"
#include "platform/assets/AssetManager.h"
#include "platform/clips/Clip.h"
#include "platform/display/Layer.h"

namespace ravelo {

namespace {

constexpr double QUARTER_TURN = std::numbers::pi / 2;

FrameClock& frames() {
  return Framework::fStarling()->clock();
}

}  // namespace

std::shared_ptr<Node> DropsCellSelector::mark(const char* texture, FieldCoord cell) {
  const auto image = std::make_shared<Image>(Framework::assetManager().getTexture(texture));
  image->alignPivot();
  image->setPosition(centerOf(cell).x, centerOf(cell).y);
  return _field.getLayerByZOrder(FieldView::SELECTION_LAYER).addChild(image);
}

void DropsCellSelector::startStrongSelect(FieldCoord cell) {
  const CellModel* model = _model.getCell(cell);
  if (!model || model->closed) return;
  clearSelection(cell);
  _marks[{cell.x, cell.y}] = mark("cell_selection", cell);
}

void DropsCellSelector::startSelectAnimation(FieldCoord cell) {
  const CellModel* model = _model.getCell(cell);
  if (!model || model->closed) return;
  clearSelection(cell);
  const auto target = mark("cell_target", cell);
  _marks[{cell.x, cell.y}] = target;
  frames()
      .tween(*target, 0.8)
      ->to(Property::SCALE, 0.9)
      .to(Property::ALPHA, 0.2)
      .repeat(0, true)
      .ownedBy(*target);
}

void DropsCellSelector::clearSelection(FieldCoord cell) {
  const auto found = _marks.find({cell.x, cell.y});
  if (found == _marks.end()) return;
  if (const auto node = found->second.lock()) node->removeFromParent(true);
  _marks.erase(found);
}

void DropsCellSelector::transformBackLight(FieldCoord cell, double seconds) {
  const auto light = mark("cell_selection", cell);
  frames().tween(*light, seconds)->to(Property::ALPHA, 0).ownedBy(*light).onComplete([&node = *light] {
    node.removeFromParent(true);
  });
}

void DropsCellSelector::selectHint(const DropsBaseData& move) {
  clearHint();
  std::vector<FieldCoord> cells;
  for (const int index : move.cells)
    cells.push_back(_model.cellAt(index).getCoordinate());
  for (const FieldCoord cell : cells)
    if (std::abs(cell.x - move.moveFrom.x) + std::abs(cell.y - move.moveFrom.y) == 1)
      bob(move.moveFrom, cell);
    else
      wobble(cell);
  frame(cells);
}

// Sides that two of the cells share lie inside, and are left out.
void DropsCellSelector::frame(const std::vector<FieldCoord>& cells) {
  const auto isHinted = [&cells](int x, int y) {
    for (const FieldCoord cell : cells)
      if (cell.isAt(x, y)) return true;
    return false;
  };
  constexpr FieldCoord SIDES[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  for (const FieldCoord cell : cells)
    for (const FieldCoord side : SIDES) {
      if (isHinted(cell.x + side.x, cell.y + side.y)) continue;
      const auto piece = std::make_shared<Clip>(Framework::assetManager().getTextures("select_effect"), 20);
      piece->alignPivot();
      piece->setPosition(centerOf(cell).x + side.x * HALF_CELL_SIZE,
                         centerOf(cell).y + side.y * HALF_CELL_SIZE);
      piece->setRotation(side.y ? QUARTER_TURN : 0);
      _field.getLayerByZOrder(FieldView::SELECTION_LAYER).addChild(piece);
      frames().add(piece);
      _pieces.push_back(piece);
    }
}

void DropsCellSelector::bob(FieldCoord from, FieldCoord to) {
  constexpr double WAY = 16;
  const FieldCoord step{to.x - from.x, to.y - from.y};
  if (const auto drop = _field.getItemFromCell(from.x, from.y)) {
    const double x = from.x * CELL_SIZE, y = from.y * CELL_SIZE;
    const auto tween = frames().tween(*drop, 1, Ease::OUT_BOUNCE);
    tween->to(Property::X, x + WAY * step.x).to(Property::Y, y + WAY * step.y).repeat(0, true).ownedBy(*drop);
    _stirring.push_back({drop, tween, x, y});
  }

  const auto glow = std::make_shared<Image>(Framework::assetManager().getTexture("swap_glow_effect"));
  glow->alignPivot();
  glow->setPosition(centerOf(from).x + step.x * HALF_CELL_SIZE, centerOf(from).y + step.y * HALF_CELL_SIZE);
  glow->setRotation(step.y > 0 ? 0 : step.y < 0 ? 2 * QUARTER_TURN : -step.x * QUARTER_TURN);
  glow->setScale(1.3);
  glow->setAlpha(0.6);
  _field.getLayerByZOrder(FieldView::MIDDLE_EFFECTS_LAYER).addChild(glow);
  frames().tween(*glow, 1)->to(Property::ALPHA, 1).repeat(0, true).ownedBy(*glow);
  _pieces.push_back(glow);
}

void DropsCellSelector::wobble(FieldCoord cell) {
  const auto drop = _field.getItemFromCell(cell.x, cell.y);
  const auto image = drop ? drop->currentImage() : nullptr;
  if (!image) return;
  const auto tween = frames().tween(*image, 1, Ease::OUT_BOUNCE);
  tween->to(Property::SCALE, 1.1)
      .to(Property::ROTATION, std::numbers::pi / 72)
      .repeat(0, true)
      .ownedBy(*image);
  _stirring.push_back({image, tween, image->x(), image->y()});
}

void DropsCellSelector::clearHint() {
  for (const auto& piece : _pieces)
    if (const auto node = piece.lock()) node->removeFromParent(true);
  _pieces.clear();
  for (const Stirring& stirring : _stirring) {
    frames().remove(stirring.tween);
    const auto node = stirring.node.lock();
    if (!node) continue;
    node->setPosition(stirring.x, stirring.y);
    node->setScale(1);
    node->setRotation(0);
  }
  _stirring.clear();
}

}  // namespace ravelo
