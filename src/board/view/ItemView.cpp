#include "board/view/ItemView.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "base/MathUtils.h"
#include "board/effects/AnimationParser.h"
#include "board/view/BoardSpace.h"
#include "board/view/ColorsView.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

using enum ObjectType;

constexpr double LIFE_FRAMES_PER_SECOND = 16;

struct Look {
  ObjectType rootType;
  std::string_view idle;       // "{0}" is the letter of its colour
  std::string_view life = {};  // frames; "{0}" is the animal of its colour
  double pause = 0;            // about so many seconds from one gesture to the next; 0: it never rests
};

constexpr Look LOOKS[] = {
    {DEFAULT, "default_{0}_idle", "idle-{0}-idle", 30},
    {HORIZONTAL, "horizontal_{0}_idle"},
    {VERTICAL, "vertical_{0}_idle"},
    {BOMB, "bomb_{0}_idle", "Bomb-{0}-idle", 8},
    {CHARGED_BOMB, "bomb_active_{0}_idle"},
    {CHARGED_BIG_BOMB, "bomb_active_{0}_idle"},
    {PAINT, "paint_{0}_idle", "hypno-{0}-idle"},
    {COLOR_BOMB, "color_bomb_idle", "giraffe-idle", 6},
    {FLY, "fly_bubble_{0}_idle", "bubble-{0}-idle", 8},
    {CONTAINER, "container_{0}_idle", "Battery-{0}-idle"},
    {STONE, "stone_idle"},
    {BUBBLE, "bubble_idle", "panda-idle"},
    {STUCK, "stuck_idle"},
};

const Look& lookOf(const BaseView& drop) {
  const auto look = std::ranges::find(LOOKS, drop.traits().rootType, &Look::rootType);
  return look == std::end(LOOKS) ? LOOKS[0] : *look;
}

}  // namespace

ItemView::ItemView(GameViewConfig& views, const FieldObjectData& data)
    : BaseView(views, data), _spawnCell{data.x, data.y} {}

void ItemView::redraw() {
  const Look& look = lookOf(*this);
  const std::string life = fillIn(look.life, ravelo::traits(color()).animalName);
  if (life.empty() || Framework::assetManager().getTextures(life).empty()) {
    setPicture({.name = idleName()});
  } else {
    setPicture({.name = life, .framesPerSecond = LIFE_FRAMES_PER_SECOND, .delay = look.pause});
    // Those that never rest begin anywhere, or they would all move as one.
    if (look.pause == 0) _image->goToAndPlay(static_cast<int>(_image->frameCount() * MathUtils::random()));
  }
  if (traits().charged) charge();
}

void ItemView::setColor(ItemColor color) {
  _data.color = color;
  redraw();
}

std::string ItemView::idleName() const {
  const char letter = ColorsView::getLetter(color());
  return fillIn(lookOf(*this).idle, {&letter, 1});
}

std::shared_ptr<Node> ItemView::makeIdlePicture() const {
  const auto copy = std::make_shared<Image>(_image->texture());
  copy->alignPivot();
  return copy;
}

void ItemView::combine(double seconds, int toX, int toY) {
  constexpr double BRIGHTNESS = 0.5;
  busyFor(seconds);
  frames().tween(*_image, seconds)->to(Property::BRIGHTNESS, BRIGHTNESS);
  frames()
      .tween(*this, seconds, Ease::IN_BACK)
      ->to(Property::X, toX * CELL_SIZE)
      .to(Property::Y, toY * CELL_SIZE);
}

void ItemView::pop() {
  frames().tween(*_image, 0.3, Ease::OUT)->from(Property::SCALE, 1.25, 1);
}

void ItemView::charge() {
  constexpr double HOP_SECONDS = 0.2, HOP_HEIGHT = 8;
  if (_isCharged) return;
  _isCharged = true;
  _image->setScale(1);
  _image->setPosition(HALF_CELL_SIZE, HALF_CELL_SIZE + HOP_HEIGHT);
  frames().tween(*_image, HOP_SECONDS, Ease::OUT)->to(Property::Y, HALF_CELL_SIZE).repeat(0, true);
}

void ItemView::takeDamage() {
  constexpr double TILT = std::numbers::pi / 12;  // no two are alike
  if (traits().rootType == DEFAULT) burst("hearts_destroy", TILT * (2 * MathUtils::random() - 1));
}

void ItemView::hideAnimation(double seconds) {
  if (traits().rootType == FLY) return _image->setVisible(false);  // a fire-fly takes its place
  const double wait = std::min(_secondsUntilHit, seconds * 0.7), time = seconds - wait;
  frames().tween(*_image, time, Ease::OUT)->to(Property::SCALE, 0.5).delay(wait);
  frames().tween(*_image, time / 2)->to(Property::ALPHA, 0).delay(wait + time / 2);
}

}  // namespace ravelo
