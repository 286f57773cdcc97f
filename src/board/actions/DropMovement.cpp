#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "base/MathUtils.h"
#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "engine/log/Debug.h"
#include "platform/time/Tween.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

// A drop stretches along its way while it falls, and swings back when it lands.
constexpr double SCALE_UP_VALUE = 1.2, SCALE_DOWN_VALUE = 0.8;
constexpr double SCALE_FOR_TUBE = 0.3;
constexpr double SHUFFLE_START_DELAY = 0.5, SHUFFLE_GATHER_TIME = 0.5, SHUFFLE_SPREAD_TIME = 0.5;
constexpr double CAMERA_SPEED = 250, SHORT_CAMERA_WAY = 128;

Point cornerOf(FieldCoord cell) {
  return {cell.x * CELL_SIZE, cell.y * CELL_SIZE};
}
Point wayOf(Direction direction) {
  return {dx(direction) * CELL_SIZE, dy(direction) * CELL_SIZE};
}

Tween& moveTo(const ActionBase& action, Node& view, Point place, double seconds, Ease curve = Ease::LINEAR) {
  return action.tween(view, seconds, curve)->to(Property::X, place.x).to(Property::Y, place.y);
}

// A drop swells or shrinks while it passes another. One that the player has picked is a little larger yet.
void pass(const ActionBase& action, const ItemView& view, double swelling, int runs) {
  const auto& picture = view.currentImage();
  if (!picture) return;
  const auto change = [&image = *picture, start = picture->scale(), swelling, runs](double progress) {
    const double swing = std::abs(std::sin(std::numbers::pi * runs * progress));
    image.setScale(start + (1 - start) * progress + swelling * swing);
  };
  action.tween(*picture, action.duration() * runs)->onUpdate(change).ownedBy(*picture);
}

// Two drops change places; where nothing comes of it, they go the same way back.
void exchange(ActionBase& action, bool isWrong) {
  const FieldCoord from = action.from(), to = action.to();
  Debug::log((isWrong ? "wrong swap from [" : "swap from [") + textOf(from) + "] to [" + textOf(to) + "]");
  FieldView& field = action.field();
  const auto first = action.dropAt(from), second = action.dropAt(to);
  if (!first || !second) field.tellMissing(first ? to : from);

  const int runs = isWrong ? 2 : 1;
  const double seconds = action.duration();
  if (first) first->parent()->addChild(first);  // the player's drop passes in front
  if (first) pass(action, *first, 0.1, runs);
  if (second) pass(action, *second, -0.1, runs);
  if (first) moveTo(action, *first, cornerOf(to), seconds, Ease::IN).repeat(runs, isWrong);
  if (second) moveTo(action, *second, cornerOf(from), seconds, Ease::IN).repeat(runs, isWrong);
  action.effects().showSwapGlow(from, to);
  action.after(seconds * runs, [&action, &field, first, second, from, to, isWrong] {
    action.effects().hideSwapGlow();
    if (isWrong) return;
    if (first) field.moveDropToCell(to.x, to.y, first);
    if (second) field.moveDropToCell(from.x, from.y, second);
  });
}

// Files the view under its new cell, before it is there. None when the drop has no view, or the record is not
// shown.
std::shared_ptr<ItemView> beginMove(ActionBase& action) {
  FieldView& field = action.field();
  const FieldCoord from = action.from(), to = action.to();
  const auto view = action.dropAt(from);
  if (!view) {
    field.tellMissing(from);
    return nullptr;
  }
  field.moveDropToCell(to.x, to.y, view);
  if (!action.record.forced) return view;
  view->setPosition(cornerOf(to).x, cornerOf(to).y);
  return nullptr;
}

// On its way to the next cell. None as above.
std::shared_ptr<ItemView> slide(ActionBase& action) {
  const auto view = beginMove(action);
  if (!view) return nullptr;
  moveTo(action, *view, cornerOf(action.to()), action.duration());
  action.after(action.duration());
  return view;
}

}  // namespace

void Actions::swap(ActionBase& action) {
  exchange(action, false);
}

void Actions::wrongSwap(ActionBase& action) {
  exchange(action, true);
}

// The two go round each other by half a circle, clockwise, and their marks with them.
void Actions::turnRound(ActionBase& action) {
  constexpr double SECONDS = 1.5;
  SoundManager::playLooped(SoundManager::COLLECTION_SOUNDS, SoundNames::MOVE_RIGHT, SECONDS);
  const auto turn = [&action](Node& node, Point from, Point to) {
    const Point center = (from + to) * 0.5, start = from - center;
    const auto place = [&node, center, start](double progress) {
      const double angle = std::numbers::pi * progress;
      node.setPosition(center.x + start.x * std::cos(angle) - start.y * std::sin(angle),
                       center.y + start.x * std::sin(angle) + start.y * std::cos(angle));
    };
    action.tween(node, SECONDS, Ease::IN_OUT)->onUpdate(place).ownedBy(node);
  };
  const std::pair<FieldCoord, FieldCoord> ways[] = {{action.from(), action.to()},
                                                    {action.to(), action.from()}};
  for (const auto& [from, to] : ways) {
    const auto view = action.dropAt(from);
    if (!view) continue;
    action.effects().layer().addChild(view);
    turn(*view, cornerOf(from), cornerOf(to));
    action.after(SECONDS, [&action, view, to = to] {
      view->setCell(to.x, to.y);
      action.field().setDropToField(view);
    });
  }
  for (const auto& [from, to] : ways) {
    const auto mark = action.effects().markForSwap(from, from.isSameCell(action.to()));
    turn(*mark, centerOf(from), centerOf(to));
    action.atEnd([mark] { mark->removeFromParent(true); });
  }
}

void Actions::verticalMove(ActionBase& action) {
  const auto view = slide(action);
  const auto picture = view ? view->currentImage() : nullptr;
  if (!picture || view->type() == ObjectType::STONE) return;
  const bool isSideways = action.from().x != action.to().x;
  const double scaleX = isSideways ? std::max(picture->scaleX(), SCALE_UP_VALUE)
                                   : std::min(picture->scaleX(), SCALE_DOWN_VALUE);
  const double scaleY = isSideways ? std::min(picture->scaleY(), SCALE_DOWN_VALUE)
                                   : std::max(picture->scaleY(), SCALE_UP_VALUE);
  if (scaleX != picture->scaleX() || scaleY != picture->scaleY())
    action.tween(*picture, action.duration())->to(Property::SCALE_X, scaleX).to(Property::SCALE_Y, scaleY);
}

void Actions::diagonalMove(ActionBase& action) {
  const auto view = slide(action);
  const auto picture = view ? view->currentImage() : nullptr;
  if (picture && (picture->scaleX() != 1 || picture->scaleY() != 1))
    action.tween(*picture, action.duration(), Ease::OUT_BACK)->to(Property::SCALE, 1);
}

// A copy shrinks into the mouth of the tube while the drop grows out of the other end.
void Actions::portalMove(ActionBase& action) {
  const Point entrance = cornerOf(action.from()), exit = cornerOf(action.to());
  const auto view = beginMove(action);
  if (!view) return;
  const double seconds = action.duration();

  const auto copy = view->makeIdlePicture();
  copy->setPosition(entrance.x + HALF_CELL_SIZE, entrance.y + HALF_CELL_SIZE);
  view->parent()->addChild(copy);
  const Point into = wayOf(action.record.fromDirection);
  moveTo(action, *copy, Point{copy->x(), copy->y()} + into, seconds)
      .to(Property::SCALE, SCALE_FOR_TUBE)
      .to(Property::ALPHA, 0)
      .onComplete(copy->alive([&node = *copy] { node.removeFromParent(true); }));

  const Point before = exit - wayOf(action.record.toDirection);
  view->setPosition(before.x, before.y);
  moveTo(action, *view, exit, seconds);
  if (const auto& picture = view->currentImage())
    action.tween(*picture, seconds)->from(Property::SCALE, SCALE_FOR_TUBE, 1).from(Property::ALPHA, 0, 1);
  action.after(seconds);
}

void Actions::jump(ActionBase& action) {
  const FieldCoord cell = action.from();
  if (action.isFirstOfItsKind())  // drops that land together are heard as one
    action.playSound(std::string(SoundNames::CRYSTAL_DROP) +
                     std::to_string(1 + static_cast<int>(3 * MathUtils::random())));
  const auto view = action.dropAt(cell);
  if (!view) return Debug::log("Target == null in jump " + textOf(cell));
  const auto picture = view->currentImage();
  if (!picture) return;
  if (action.record.forced) return picture->setScale(1);
  action.after(action.duration());
  if (picture->scaleX() == 1 && picture->scaleY() == 1) return;
  // It swings on while the next step plays.
  action.tween(*picture, 0.5 + 0.3 * MathUtils::random(), Ease::OUT_ELASTIC)
      ->to(Property::SCALE_X, 1)
      .to(Property::SCALE_Y, 1)
      .delay(0.1 * MathUtils::random());
}

// All drops gather in the middle and fly out to new places.
void Actions::shuffle(ActionBase& action) {
  action.views().floatingWords().show("shuffle");
  action.after(SHUFFLE_START_DELAY + SHUFFLE_GATHER_TIME + SHUFFLE_SPREAD_TIME);
  action.after(SHUFFLE_START_DELAY, [&action] {
    const ActionLists& lists = *action.record.lists;
    const Point center = cornerOf(action.to());
    for (std::size_t i = 0; i < lists.shuffleFrom.size(); ++i) {
      const FieldCoord from = lists.shuffleFrom[i], to = lists.shuffleTo[i];
      const auto view = action.dropAt(from);
      if (!view) continue;
      action.effects().layer().addChild(view);
      moveTo(action, *view, center, SHUFFLE_GATHER_TIME, Ease::IN);
      moveTo(action, *view, cornerOf(to), SHUFFLE_SPREAD_TIME, Ease::IN_OUT).delay(SHUFFLE_GATHER_TIME);
      action.after(SHUFFLE_GATHER_TIME + SHUFFLE_SPREAD_TIME, [&action, view, to] {
        view->setCell(to.x, to.y);
        action.field().setDropToField(view);
      });
    }
  });
}

void Actions::moveCamera(ActionBase& action) {
  Container& board = action.views().fieldContainer();
  const Point place = FieldContainer::placeFor(action.to());
  const double way = (place - Point{board.x(), board.y()}).length();
  const double seconds = way / CAMERA_SPEED * (way > SHORT_CAMERA_WAY ? 1 : 2);
  moveTo(action, board, place, seconds, Ease::IN_OUT);
  action.after(seconds);
}

}  // namespace ravelo
