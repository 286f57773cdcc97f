/*
 * Turns keyboard and mouse events into changes of a running level. Key events keep track of Ctrl
 * and the held digit, touches keep track of the cell under the mouse, and the wheel combines the
 * two: without a digit it changes the drop, with one the blocker. Every change is made in the
 * model and in the views, because nothing here redraws the board from the model.
 */
#include "screens/game/AdminInput.h"

#include <algorithm>
#include <vector>

#include "board/scene/BubbleMain.h"
#include "board/scene/DropsHelper.h"
#include "engine/core/Run.h"
#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "platform/display/Touch.h"
#include "platform/input/Keyboard.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

using enum ObjectType;

constexpr int WAVE_RADIUS = 8;
constexpr ObjectType DROPS[] = {DEFAULT, FLY,       HORIZONTAL, VERTICAL, BOMB, COLOR_BOMB,
                                PAINT,   CONTAINER, STONE,      BUBBLE,   STUCK};
constexpr ItemColor COLORS[] = {ItemColor::CYAN, ItemColor::YELLOW, ItemColor::ORANGE, ItemColor::GREEN,
                                ItemColor::RED,  ItemColor::PURPLE, ItemColor::BLUE};

// By the digit that is held. The third one has all that close their cell.
std::vector<ObjectType> blockersOf(int digit) {
  switch (digit) {
    case 1:
      return {HIDDEN_FLY_1x2,    HIDDEN_FLY_2x1,    HIDDEN_FLY_2x4,    HIDDEN_FLY_4x2,
              HIDDEN_FLY_3x6,    HIDDEN_FLY_6x3,    HIDDEN_TARGET_1x2, HIDDEN_TARGET_2x4,
              HIDDEN_TARGET_3x6, HIDDEN_TARGET_2x1, HIDDEN_TARGET_4x2, HIDDEN_TARGET_6x3};
    case 2:
      return {DUST, ICE_1, ICE_2, VINE_1};
    case 4:
      return {ANTI_MOVE, VINE_2};
  }
  std::vector<ObjectType> blocks;
  // The index in OBJECT_TRAITS is also the value of the enum, so the blocks come in the order of
  // ObjectType.
  for (std::size_t type = 0; type < OBJECT_TYPE_COUNT; ++type)
    if (OBJECT_TRAITS[type].blocker) blocks.push_back(static_cast<ObjectType>(type));
  return blocks;
}

// The first one again after the last, and for whatever is not on the list.
template <class Kind, std::size_t COUNT>
Kind nextOf(const Kind (&kinds)[COUNT], Kind kind) {
  // After HORIZONTAL comes VERTICAL, after STUCK comes DEFAULT again. A kind that is missing from
  // the list, such as the colour NONE, also gives the first entry, so the end is tested before the
  // step to the next place.
  const auto place = std::ranges::find(kinds, kind);
  return place == std::end(kinds) || place + 1 == std::end(kinds) ? kinds[0] : *(place + 1);
}

int digitOf(const Event& event) {
  // Gives 0 for all keys but 1 to 4, and 0 stands for "no digit held" in _heldDigit.
  const int digit = KeyEvent::of(event).keyCode - '0';
  return digit >= 1 && digit <= 4 ? digit : 0;
}

}  // namespace

AdminInput::AdminInput(BubbleMain& scene) : _scene(scene) {
  auto& keyboard = Run::device().keyboard();
  keyboard.addEventListener(Keyboard::DOWN, listener(&AdminInput::onKeyDown));
  keyboard.addEventListener(Keyboard::UP, listener(&AdminInput::onKeyUp));
  auto& field = scene.views().field();
  field.addEventListener(NodeEvent::TOUCH, listener(&AdminInput::onTouch));
  field.addEventListener(NodeEvent::MOUSE_WHEEL, listener(&AdminInput::onWheel));
}

void AdminInput::onKeyDown(const Event& event) {
  const KeyEvent& key = KeyEvent::of(event);
  _isCtrlHeld = key.ctrlKey;
  // Other keys leave the held digit alone, so the board can be moved with a digit down. Of two
  // digits the later one counts.
  if (const int digit = digitOf(event)) _heldDigit = digit;
  const auto moveBoard = [this](double x, double y) {
    auto& board = _scene.views().fieldContainer();
    board.setPosition(board.x() + x * CELL_SIZE, board.y() + y * CELL_SIZE);
  };
  switch (key.keyCode) {
    case Key::LEFT:
      return moveBoard(-1, 0);
    case Key::RIGHT:
      return moveBoard(1, 0);
    case Key::UP:
      return moveBoard(0, -1);
    case Key::DOWN:
      return moveBoard(0, 1);
    case 'T':
      return _scene.level().animator().traceAll();
  }
}

void AdminInput::onKeyUp(const Event& event) {
  _isCtrlHeld = KeyEvent::of(event).ctrlKey;
  // Only the digit that counts can end itself: with 2 and then 3 pressed, letting go of 2 leaves 3
  // in force.
  if (digitOf(event) == _heldDigit) _heldDigit = 0;
}

void AdminInput::onTouch(const Event& event) {
  const auto& field = _scene.views().field();
  const Touch* touch = TouchEvent::of(event).touchOn(field);
  // Off the field the cell goes back to -1, -1, so that the wheel doesn't go on changing the last
  // cell touched.
  _cell = touch ? cellUnder(touch->positionIn(field)) : FieldCoord{-1, -1};
  if (touch && _isCtrlHeld && touch->phase == TouchPhase::BEGAN)
    _scene.views().effects().radiusBlowWave(_cell, WAVE_RADIUS);
}

// Only while the board rests: what plays has its own plans for the drops.
void AdminInput::onWheel(const Event& event) {
  const Match3Logic& level = _scene.level();
  const ItemModel* drop = level.field().getItem(_cell.x, _cell.y);
  if (!drop || !level.animator().isEmptyAnimations()) return;
  const bool isUp = event.data.toNumber() > 0;
  // A held digit goes first, and then the direction of the wheel makes no difference. The cell
  // must still hold a drop, even when only its blocker is to change.
  if (_heldDigit)
    changeBlocker(blockersOf(_heldDigit));
  else if (isUp)
    changeDrop(*drop, nextOf(DROPS, drop->type), drop->color == ItemColor::NONE ? COLORS[0] : drop->color);
  else
    changeDrop(*drop, drop->type, nextOf(COLORS, drop->color));
  _scene.dropsHelper().timerStop();
}

void AdminInput::changeDrop(const ItemModel& drop, ObjectType type, ItemColor color) {
  // The view takes type and colour from what the model returns, not from what was asked for, so
  // the two agree.
  const ItemModel& changed = _scene.level().field().transformDrop(drop, type, color);
  auto& views = _scene.views().field();
  if (const auto view = views.getItemFromCell(_cell.x, _cell.y))
    views.transformItem(view, changed.type, changed.color);
}

// The one that lies there makes room for the next that fits; the last of the list leaves nothing.
void AdminInput::changeBlocker(std::span<const ObjectType> types) {
  const FieldModel& field = _scene.level().field();
  // A blocker reaches right and down from its cell. On a field 9 wide, one of width 2 at x = 8
  // would need 10 columns and is passed over.
  const auto fits = [&](ObjectType type) {
    return _cell.x + traits(type).width <= field.fieldSizeX &&
           _cell.y + traits(type).height <= field.fieldSizeY;
  };
  const auto first = std::ranges::find_if(types, fits);
  ObjectType candidate = first == types.end() ? NONE : *first;
  // A copy, because removeBlocker() changes the cell's blockers while the loop runs.
  const std::vector<BlockerModel*> blockers = field.getCell(_cell)->blockers;
  for (BlockerModel* blocker : blockers)
    for (const ObjectType type : types) {
      // The candidate starts as the first type that fits and is cleared once a blocker of the list
      // is found, so the next fitting type takes its place. With DUST, ICE_1, ICE_2, VINE_1 and
      // ICE_1 on the cell, DUST is dropped at ICE_1 and ICE_2 is added. After VINE_1 nothing
      // follows, so the cell stays free, and the next turn begins with DUST. Blockers of types
      // outside the list stay.
      if (candidate == NONE && fits(type)) candidate = type;
      if (blocker->type != type) continue;
      removeBlocker(*blocker);
      candidate = NONE;
    }
  if (candidate != NONE) addBlocker(candidate);
}

void AdminInput::removeBlocker(BlockerModel& blocker) {
  // The view is found through the blocker's own data, so this comes before the model leaves the
  // field.
  const auto view = _scene.views().field().getByData(blocker.getFieldObjectData());
  if (view) view->removeFromParent(true);
  _scene.level().field().removeBlocker(blocker);
}

void AdminInput::addBlocker(ObjectType type) {
  BlockerModel& blocker = _scene.level().models().createBlocker(type);
  _scene.level().field().setBlockerToCell(_cell.x, _cell.y, blocker);
  auto& views = _scene.views().field();
  // The view is built from the model's data, which is read only after the blocker has its cell.
  views.setBlockerToField(views.makeBlocker(blocker.getFieldObjectData()));
}

}  // namespace ravelo
