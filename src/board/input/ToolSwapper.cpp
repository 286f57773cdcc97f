#include "board/input/ToolSwapper.h"

#include <cmath>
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
  const FieldCoord cell = *event.get<FieldCoord>();
  // On a busy board the drop that belongs there may still be on its way.
  const auto drop = _scene.views().field().getItemFromCell(cell.x, cell.y);
  if (!drop || isRefused(cell)) return;
  const auto before = selected();
  if (!before || before->isSameCell(cell)) _scene.dropsHelper().timerStart();
  select(drop);
  _chosenBefore = before;
  followFinger(true);
}

void ToolSwapper::onTouch(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(_scene.views().field());
  // The press was taken away, or the board or the drop itself.
  if (!touch || !selected() || !_scene.weCanMove()) return unselect();
  if (touch->phase != TouchPhase::MOVED && touch->phase != TouchPhase::ENDED) return;
  onMove(*touch);
  if (touch->phase == TouchPhase::MOVED || !_isFollowed) return;
  _isPush ? unselect() : tap();
}

// A finger never rests quite still. The way is measured from the middle of the drop: half a cell leads out of
// it.
void ToolSwapper::onMove(const Touch& touch) {
  constexpr double REACH_OF_TAP = 12;
  const FieldView& field = _scene.views().field();
  const Point place = touch.positionIn(field);
  if (!_start) _start = field.fromStage(touch.previous);
  const Point moved = place - *_start;
  _isPush |= std::hypot(moved.x, moved.y) > REACH_OF_TAP;
  if (!_isPush) return;

  const FieldCoord cell = *selected();
  const Point way = place - centerOf(cell);
  const auto stepOf = [](double pixels) {
    return pixels >= HALF_CELL_SIZE ? 1 : pixels <= -HALF_CELL_SIZE ? -1 : 0;
  };
  const int stepX = stepOf(way.x), stepY = stepOf(way.y);
  if ((stepX == 0) != (stepY == 0))
    push(cell, {cell.x + stepX, cell.y + stepY});  // else too short, or neither way
}

// Quietly, while the board is busy; with a wrong tap, where no drop can be moved.
bool ToolSwapper::isRefused(FieldCoord cell) const {
  Debug::log("ToolSwapper: Tap in [" + textOf(cell) + "]");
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

// On the drop that was pressed and is marked since.
void ToolSwapper::tap() {
  followFinger(false);
  const FieldCoord cell = *selected();
  const auto before = _chosenBefore;
  if (before && swap(*before, cell)) return;
  if (before && before->isSameCell(cell)) unselect();
  _scene.level().events().dispatchEventWith(Match3EventType::RIGHT_TAP);
}

void ToolSwapper::push(FieldCoord from, FieldCoord to) {
  unselect();
  if (_scene.views().field().getItemFromCell(to.x, to.y)) {
    if (isRefused(to) || swap(from, to)) return;
  } else {
    Debug::log("ToolSwapper: Cancel by empty targetBall");
  }
  _scene.level().events().dispatchEventWith(Match3EventType::WRONG_TAP);
}

// False when the two can't change places.
bool ToolSwapper::swap(FieldCoord from, FieldCoord to) {
  Match3Logic& level = _scene.level();
  if (from.isSameCell(to) || !level.field().canSwap(from, to)) return false;
  _scene.setWeCanMove(false);
  level.makeSwap(*level.field().getItem(from.x, from.y), *level.field().getItem(to.x, to.y));
  _scene.resetCursorToDefault();
  return true;
}

void ToolSwapper::select(const std::shared_ptr<ItemView>& drop) {
  unselect();
  _selected = drop;
  _scene.views().selector().startSelectAnimation(cellOf(*drop));
}

void ToolSwapper::unselect() {
  followFinger(false);
  _selected.reset();
  _scene.views().selector().clearSelection();
}

void ToolSwapper::followFinger(bool follows) {
  FieldView& field = _scene.views().field();
  _isFollowed = follows;
  _isPush = false;
  _start.reset();
  if (follows)
    field.addEventListener(NodeEvent::TOUCH, listener(&ToolSwapper::onTouch));
  else
    field.removeEventListener(NodeEvent::TOUCH, listener(&ToolSwapper::onTouch));
}

}  // namespace ravelo
