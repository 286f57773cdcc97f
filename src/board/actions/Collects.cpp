#include <algorithm>
#include <initializer_list>
#include <numbers>

#include "board/actions/ActionBase.h"
#include "board/actions/Actions.h"
#include "board/view/FieldView.h"
#include "board/view/GameViewConfig.h"
#include "board/view/ItemView.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/time/Tween.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double FLIGHT_SPEED = 600;  // board pixels in a second
constexpr double SCORE_DELAY = 1;
constexpr double BREAK_TIME = 0.4;
constexpr double DEGREE = std::numbers::pi / 180;

// One pose after another, each reached from the one before.
struct Pose {
  double seconds;
  Ease curve;
  double scale, rotation, alpha = 1;
};

double pose(const ActionBase& action, Node& node, std::initializer_list<Pose> poses) {
  double start = 0;
  for (const Pose& next : poses) {
    action.tween(node, next.seconds, next.curve)
        ->to(Property::SCALE, next.scale)
        .to(Property::ROTATION, next.rotation)
        .to(Property::ALPHA, next.alpha)
        .delay(start);
    start += next.seconds;
  }
  return start;
}

// Where a picture of the board is on the overlay.
Point placeOf(const ActionBase& action, const Node& picture) {
  return picture.matrixTo(action.views().screen().flightLayer()) * Point{picture.pivotX(), picture.pivotY()};
}

// Over the whole screen, so that what is collected can leave the board. Only the points lie over it.
void putOnOverlay(ActionBase& action, const std::shared_ptr<Node>& node, Point place) {
  node->setPosition(place.x, place.y);
  action.views().screen().flightLayer().addChildAt(node, 0);
  action.atEnd([node] { node->removeFromParent(true); });
}

// To the goal's icon, which it reaches as large as that is. Without an icon it has arrived.
void fly(ActionBase& action, Node& node, const std::shared_ptr<Node>& icon) {
  if (!icon) return;
  Container& layer = action.views().screen().flightLayer();
  const Rectangle goal = icon->boundsIn(layer);
  const Point end = goal.center();
  const double seconds =
      (end - Point{node.x(), node.y()}).length() / FLIGHT_SPEED / ActionBase::speedFactor();
  const double height = node.height();
  const double endScale = height > 0 ? node.scale() * goal.height / height : 1;
  pose(action, node, {{0.3 * seconds, Ease::OUT, 1.3, -10 * DEGREE}, {0.7 * seconds, Ease::IN, endScale, 0}});
  action.tween(node, seconds, Ease::IN)->to(Property::X, end.x).to(Property::Y, end.y);
  action.after(seconds);
}

void flyWithSound(ActionBase& action, Node& node) {
  const auto icon = action.views().screen().goalIcon({});
  if (icon) action.playSoundUntilEnd(SoundNames::randomTargetFly());
  fly(action, node, icon);
}

}  // namespace

// The object swells into view, shakes itself free and flies to the goal.
void Actions::collect(ActionBase& action) {
  const auto view = action.field().getByData(action.record.target);
  if (!view || !view->currentImage()) return;
  const auto& image = view->currentImage();
  const auto picture = std::make_shared<Image>(Framework::assetManager().getTexture(view->flyImageName()));
  picture->alignPivot();
  picture->setScale(image->scale());
  picture->setRotation(image->rotation());
  putOnOverlay(action, picture, placeOf(action, *image));
  const Point middle = action.field().matrixTo(action.views().screen().flightLayer()) * view->center();
  action.after(SCORE_DELAY, [&action, middle] {
    action.views().goalPoints().score(action.record.score, ItemColor::NONE, middle);
  });
  view->removeFromParent(true);

  const double unit = 1 / ActionBase::speedFactor(), scale = picture->scale();
  const double seconds = pose(action, *picture,
                              {{0.5 * unit, Ease::IN_BACK, 1.5 * scale, 5 * DEGREE},
                               {0.4 * unit, Ease::IN, scale, 0},
                               {0.1 * unit, Ease::OUT, scale, 10 * DEGREE},
                               {0.1 * unit, Ease::OUT, scale, -10 * DEGREE},
                               {0.15 * unit, Ease::OUT, scale, 8 * DEGREE},
                               {0.15 * unit, Ease::OUT, scale, -8 * DEGREE},
                               {0.2 * unit, Ease::OUT, scale, 6 * DEGREE},
                               {0.2 * unit, Ease::OUT, scale, 0}});
  action.after(seconds, [&action, picture] { flyWithSound(action, *picture); });
}

// Only after what lay over it has gone.
void Actions::collectHidden(ActionBase& action) {
  action.after(action.duration(), [&action] {
    action.playSound(SoundNames::COLLECT_TICKET);
    collect(action);
  });
}

// A copy flies; the drop itself is destroyed in the same step.
void Actions::collectItem(ActionBase& action) {
  const ActionData& record = action.record;
  GameScreenHooks& screen = action.views().screen();
  std::shared_ptr<Node> icon;
  for (const std::string_view name : {nameOf(record.color), nameOf(record.type), std::string_view()})
    if (!icon) icon = screen.goalIcon(name);
  if (!icon) return;
  const auto copy = action.field().makeItem(record.target);
  copy->setPivot(HALF_CELL_SIZE, HALF_CELL_SIZE);
  putOnOverlay(action, copy,
               action.field().matrixTo(screen.flightLayer()) * centerOf({record.target.x, record.target.y}));
  fly(action, *copy, icon);
}

// In its place: its goal has been reached, or there is none.
void Actions::breakPotion(ActionBase& action) {
  const auto view = action.dropAt(action.from());
  if (!view || !view->currentImage()) return;
  const double seconds = pose(action, *view->currentImage(),
                              {{BREAK_TIME, Ease::IN, 1.5, 0}, {BREAK_TIME, Ease::OUT, 0.5, 0, 0.2}});
  action.after(seconds, [view] { view->removeFromParent(true); });
}

// The box swells, and is gone when its fire-flies are out.
void Actions::openBoxWithBugs(ActionBase& action) {
  const auto view = action.field().getByData(action.record.target);
  if (!view || !view->currentImage()) return;
  const std::shared_ptr<Node> picture = view->currentImage();
  const double unit = 1 / ActionBase::speedFactor(), scale = picture->scale(), rotation = picture->rotation();
  const double size = std::min(view->traits().width, view->traits().height);
  putOnOverlay(action, picture, placeOf(action, *picture));
  view->removeFromParent(true);
  action.after(pose(action, *picture,
                    {{0.5 * unit, Ease::IN_BACK, 1.1 * scale, rotation},
                     {0.4 * unit, Ease::IN, scale, rotation},
                     {size, Ease::IN, 0.1 * scale, rotation, 0}}));
}

}  // namespace ravelo
