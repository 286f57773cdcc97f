#include "board/input/ToolSwapper.h"

#include <string>

#include "board/scene/BubbleMain.h"
#include "board/scene/DropsHelper.h"
#include "board/view/DropsCellSelector.h"
#include "engine/log/Debug.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/turn/EndGameController.h"
#include "platform/display/Touch.h"

namespace ravelo {

namespace {

FieldCoord cellOf(const ItemView& drop) {
  return {drop.posX(), drop.posY()};
}

}  // namespace

void ToolSwapper::start() {
  Match3EventDispatcher& events = _scene.level().events();
  events.addEventListener<&ToolSwapper::onDropClick>(Match3EventType::DROP_CLICK, *this);
  events.addEventListener<&ToolSwapper::onBlockerClick>(Match3EventType::BLOCKER_CLICK, *this);
}

void ToolSwapper::stop() {
  Match3EventDispatcher& events = _scene.level().events();
  events.removeEventListener<&ToolSwapper::onDropClick>(Match3EventType::DROP_CLICK, *this);
  events.removeEventListener<&ToolSwapper::onBlockerClick>(Match3EventType::BLOCKER_CLICK, *this);
  unselect();
}

std::optional<FieldCoord> ToolSwapper::selected() const {
  const auto drop = _selected.lock();
  if (!drop || !drop->stage()) return std::nullopt;
  return cellOf(*drop);
}

void ToolSwapper::onBlockerClick(const Match3Event&) {
  _scene.level().events().dispatchEventWith(Match3EventType::WRONG_TAP);
}

void ToolSwapper::onDropClick(const Match3Event& event) {
  const Value* cell = event.get<Value>();
  if (!cell) return;
  const int x = static_cast<int>((*cell)["x"].toNumber()), y = static_cast<int>((*cell)["y"].toNumber());
  // On a busy board the drop that belongs there may still be on its way.
  if (const auto drop = _scene.views().field().getItemFromCell(x, y)) tap(drop);
}

// The way is measured from the middle of the chosen drop, also when the finger came down elsewhere.
void ToolSwapper::onTouch(const Event& event) {
  const FieldView& field = _scene.views().field();
  const Touch* touch = TouchEvent::of(event).touchOn(field, TouchPhase::MOVED);
  if (!touch) return;
  const auto cell = selected();
  if (!cell) return unselect();
  const Point way = touch->positionIn(field) - centerOf(*cell);
  const auto stepOf = [](double pixels) {
    return pixels >= HALF_CELL_SIZE ? 1 : pixels <= -HALF_CELL_SIZE ? -1 : 0;
  };
  const int stepX = stepOf(way.x), stepY = stepOf(way.y);
  if ((stepX == 0) == (stepY == 0)) return;  // too short, or neither way
  listenForSwipe(false);
  tap(field.getItemFromCell(cell->x + stepX, cell->y + stepY));
}

// Quietly, while the board is busy; with a wrong tap, where nothing can ever be moved.
bool ToolSwapper::isRefused(FieldCoord cell) const {
  Match3Logic& level = _scene.level();
  const auto because = [](const char* reason) {
    Debug::log(std::string("ToolSwapper: ") + reason);
    return true;
  };
  if (!level.animator().isEmptyAnimations()) return because("Cancel By Animations On Field");
  if (!_scene.weCanMove()) return because("Cancel By main weCanMove");
  if (level.endGame().isGameFinished()) return because("Cancel By game finish");

  const CellModel& model = *level.field().getCell(cell);
  const bool isActive = level.field().activeBoardArea.isCoordinateActive(cell.x, cell.y);
  if (isActive && !model.antimove && !model.blocked) return false;
  level.events().dispatchEventWith(Match3EventType::WRONG_TAP);
  return because(isActive ? "Item is locked or blocked" : "Not in active board area");
}

void ToolSwapper::tap(std::shared_ptr<ItemView> target) {
  Match3Logic& level = _scene.level();
  if (!target) {
    level.events().dispatchEventWith(Match3EventType::WRONG_TAP);
    return Debug::log("ToolSwapper: Cancel by empty targetBall");
  }
  const FieldCoord to = cellOf(*target);
  Debug::log("ToolSwapper: Tap in [" + textOf(to) + "]");
  if (isRefused(to)) return;

  const auto from = selected();
  if (from && !from->isSameCell(to) && level.field().canSwap(*from, to)) {
    _scene.setWeCanMove(false);
    level.makeSwap(*level.field().getItem(from->x, from->y), *level.field().getItem(to.x, to.y));
    return _scene.resetCursorToDefault();
  }
  if (from && from->isSameCell(to))
    unselect();
  else
    select(target);
  if (!from || from->isSameCell(to)) _scene.dropsHelper().timerStart();
  level.events().dispatchEventWith(Match3EventType::RIGHT_TAP);
}

void ToolSwapper::select(const std::shared_ptr<ItemView>& drop) {
  unselect();
  _selected = drop;
  _marked = cellOf(*drop);
  _isMarked = true;
  _scene.views().selector().startSelectAnimation(_marked);
  listenForSwipe(true);
}

void ToolSwapper::unselect() {
  if (!_isMarked) return;
  _isMarked = false;
  _selected.reset();
  _scene.views().selector().clearSelection(_marked);
  listenForSwipe(false);
}

void ToolSwapper::listenForSwipe(bool listens) {
  FieldView& field = _scene.views().field();
  if (listens)
    field.addEventListener(NodeEvent::TOUCH, listener(&ToolSwapper::onTouch));
  else
    field.removeEventListener(NodeEvent::TOUCH, listener(&ToolSwapper::onTouch));
}

}  // namespace ravelo
