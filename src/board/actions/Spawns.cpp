#include <algorithm>
#include <numbers>
#include <optional>

#include "base/MathUtils.h"
#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/BlockerView.h"
#include "board/view/FieldContainer.h"
#include "board/view/FieldView.h"
#include "board/view/ItemView.h"
#include "platform/time/Tween.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double PUNT_TIME = 4;  // of a drop that a storm kicks out

FieldObjectData newObject(const ActionData& record) {
  return {record.toX, record.toY, record.type, record.color};
}

// The drop spins away to the upper right, far off the board. Only its picture does: the cell is free at once.
void puntItemOut(const ActionBase& action, const std::shared_ptr<ItemView>& drop) {
  const auto picture = drop->currentImage();
  if (!picture) return;
  Container& layer = action.effects().layer();
  const Point start = picture->matrixTo(layer) * Point{picture->pivotX(), picture->pivotY()};
  const Point end =
      start + Point{CELL_SIZE * (9 + 2 * MathUtils::random()), -CELL_SIZE * (6 + 2 * MathUtils::random())};
  layer.addChild(picture);
  picture->setPosition(start.x, start.y);
  action.tween(*picture, PUNT_TIME, Ease::OUT)
      ->onUpdate([&node = *picture, start, end](double progress) {
        node.setPosition(bezier(start.x, start.x, (start.x + end.x) / 2, end.x, progress),
                         bezier(start.y, (start.y + end.y) / 2, end.y, end.y, progress));
        node.setRotation(4 * std::numbers::pi * progress);
        node.setScale(1 + 0.4 * std::min(progress, 1 - progress));
      })
      .ownedBy(*picture)
      .onComplete([&node = *picture] { node.removeFromParent(true); });
}

void spawnBlocker(ActionBase& action) {
  const auto view = action.field().makeBlocker(newObject(action.record));
  action.field().setBlockerToField(view);
  view->spawn();
  action.after(action.duration());
}

// What lies behind the edge over which a drop comes into its cell stays out of sight: there may be no board.
// Drops that come in side by side share this clip, and a draw call.
void clipToEdge(ItemView& view, Point cell, Direction way) {
  constexpr double FAR = 2 * FieldContainer::WINDOW;
  const Point middle = cell + Point{HALF_CELL_SIZE + dx(way) * (FAR - HALF_CELL_SIZE),
                                    HALF_CELL_SIZE + dy(way) * (FAR - HALF_CELL_SIZE)};
  view.setClip(Rectangle{middle.x - FAR - view.x(), middle.y - FAR - view.y(), 2 * FAR, 2 * FAR});
}

}  // namespace

void Actions::dropSpawn(ActionBase& action) {
  const ActionData& record = action.record;
  if (record.type != ObjectType::DEFAULT) action.playSound(SoundNames::CRYSTAL_DROP_GENERATOR);
  const auto view = action.field().makeItem(newObject(record));
  action.field().setDropToField(view);
  if (record.forced) return;
  const double seconds = action.duration();
  const Point cell{view->x(), view->y()};
  const Direction way = record.toDirection;
  action.tween(*view, seconds)
      ->from(Property::X, cell.x - dx(way) * CELL_SIZE, cell.x)
      .from(Property::Y, cell.y - dy(way) * CELL_SIZE, cell.y)
      .onUpdate([&drop = *view, cell, way](double) { clipToEdge(drop, cell, way); })
      .ownedBy(*view);
  action.tween(*view, seconds, Ease::OUT)->from(Property::ALPHA, 0, 1);
  clipToEdge(*view, cell, way);
  action.after(seconds);
  action.atEnd([view] { view->setClip(std::nullopt); });
}

void Actions::spawnCloud(ActionBase& action) {
  if (const auto drop = action.dropAt(action.to())) {
    puntItemOut(action, drop);
    action.field().removeDropFromCell(action.to().x, action.to().y);
  }
  spawnBlocker(action);
}

void Actions::growCloud(ActionBase& action) {
  const auto view = std::dynamic_pointer_cast<BlockerView>(action.field().getByData(action.record.target));
  if (view) view->grow(action.record.type);
  action.after(action.duration());
}

void Actions::spawnVine(ActionBase& action) {
  action.playSound(action.record.type == ObjectType::VINE_2 ? SoundNames::TILE_CRACK_2
                                                            : SoundNames::TILE_CRACK_1);
  spawnBlocker(action);
  action.effects().show(BoardEffect::TILE_CRACK, action.to());
}

void Actions::spawnDust(ActionBase& action) {
  spawnBlocker(action);
  ParticleFactory::start(ParticleKind::BUBBLES_SPAWN, action.effects().layer(), centerOf(action.to()));
}

void Actions::spawnInfection(ActionBase&) {}

}  // namespace ravelo
