/*
 * Starts a level, shows its board in a clipped window and turns a drag into a swap of two
 * neighbouring cells. The constructor joins logic, processor and views, start() lets the drops
 * fall, and end() stops the level. _processor also tells whether the level still runs: once end()
 * has cleared it, start() and end() do nothing.
 */
#include "screens/game/LevelBoard.h"

#include <cmath>
#include <utility>

#include "board/actions/ActionViewProcessor.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/display/Touch.h"

namespace ravelo {

LevelBoard::LevelBoard(const LevelInfo& info, Container& parent, GameScreenHooks& screen)
    : _window(parent.addChild(std::make_shared<Container>())) {
  Match3Logic& logic = GameModelConfig::startLevel(Userlevels::getLevelConfig(info.level), info);
  // The logic takes the processor over in init(), so the plain pointer is fetched before the move
  // empties the local one.
  auto processor = std::make_unique<ActionViewProcessor>(logic, _views);
  _processor = processor.get();
  logic.init(std::move(processor));
  _window->setClip(
      Rectangle{0, 0, GameModelConfig::VISUAL_COLUMNS * CELL_SIZE, GameModelConfig::VISUAL_ROWS * CELL_SIZE});
  _views.build(logic, *_window, screen);
  _window->addEventListener(NodeEvent::TOUCH, listener(&LevelBoard::onTouch));
  // Also when the whole game is closed: then the level goes before its screen.
  _window->addEventListener(NodeEvent::REMOVED_FROM_STAGE, listener(&LevelBoard::end));
}

LevelBoard::~LevelBoard() {
  // Ended before the window goes, so a removal event from the next line finds nothing left to end.
  end();
  _window->removeFromParent(true);
}

void LevelBoard::end() {
  if (!_processor) return;
  // The member is emptied before stop() runs, so a further call of end() returns at its first
  // line.
  std::exchange(_processor, nullptr)->stop();
  GameModelConfig::endLevel();
}

void LevelBoard::start() {
  if (!_processor) return;
  GameModelConfig::logic()->startAutoFalling();
}

// A drop goes the way in which it is pushed, as soon as that is half a cell.
void LevelBoard::onTouch(const Event& event) {
  const TouchEvent& touches = TouchEvent::of(event);
  const Container& field = _views.fieldContainer();
  if (const Touch* touch = touches.touchOn(*_window, TouchPhase::BEGAN)) {
    _grip = touch->positionIn(field);
    _isHeld = true;
  }
  const Touch* touch = touches.touchOn(*_window, TouchPhase::MOVED);
  if (!touch || !_isHeld) return;
  const Point way = touch->positionIn(field) - _grip;
  const bool isSideways = std::abs(way.x) >= std::abs(way.y);
  const double length = isSideways ? way.x : way.y;
  if (std::abs(length) < HALF_CELL_SIZE) return;
  // One press gives at most one swap: later movement is ignored until the next BEGAN.
  _isHeld = false;

  // A grip 2.5 cells across and 1.2 down is cell (2, 1); pushed to the right, it asks for a swap
  // with (3, 1).
  const FieldCoord from{static_cast<int>(_grip.x / CELL_SIZE), static_cast<int>(_grip.y / CELL_SIZE)};
  const int step = length > 0 ? 1 : -1;
  swap(from, isSideways ? FieldCoord{from.x + step, from.y} : FieldCoord{from.x, from.y + step});
}

void LevelBoard::swap(FieldCoord from, FieldCoord to) {
  Match3Logic& logic = *GameModelConfig::logic();
  if (!logic.isLoaded() || logic.endGame().isGameFinished() || !logic.animator().isEmptyAnimations()) return;
  ItemModel* first = logic.field().getItem(from.x, from.y);
  ItemModel* second = logic.field().getItem(to.x, to.y);
  if (first && second && logic.field().canSwap(from, to)) logic.makeSwap(*first, *second);
}

}  // namespace ravelo
