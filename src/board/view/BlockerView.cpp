#include "board/view/BlockerView.h"

#include <algorithm>
#include <iterator>
#include <numbers>

#include "board/effects/AnimationParser.h"
#include "board/effects/ParticleFactory.h"
#include "board/effects/Pictures.h"
#include "board/view/Assets.h"
#include "board/view/BoardSpace.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

namespace {

using enum ObjectType;

constexpr double GONE_SCALE = 0.2, GONE_ALPHA = 0.2, CLOUD_BRIGHTNESS = 0.8;

// Names of sequences that play once, for the families that have some. "{0}" is the number of lives.
struct Look {
  ObjectType rootType = NONE;
  std::string_view hit = {}, spawn = {}, grow = {};
};

constexpr Look LOOKS[] = {
    {BLACK_STORM, "skeleton_brown_speaker-brown_speaker_off", "skeleton_brown_speaker-brown_speaker_on"},
    {WHITE_STORM, "skeleton_black_speakers-black_speaker_{0}_off",
     "skeleton_black_speakers-black_speaker_1_on", "skeleton_black_speakers-black_speaker_2_on"},
    {SAND, "skeleton_table-animation_{0}"},
};

// By the lives that it had; a thicker one bursts like the last.
constexpr std::string_view ICE_BLOCK_HITS[] = {"",
                                               "",
                                               "skeleton_boxes_animation-animation_2_2",
                                               "skeleton_boxes_animation-animation_2_1",
                                               "skeleton_boxes_animation-animation_3_2",
                                               "skeleton_boxes_animation-animation_3_1",
                                               "skeleton_boxes_animation-animation_4_ribbon"};

Look lookOf(const BaseView& blocker) {
  const auto* row = std::ranges::find(LOOKS, blocker.traits().rootType, &Look::rootType);
  return row == std::end(LOOKS) ? Look{} : *row;
}

void shrink(Node& picture, double seconds) {
  frames()
      .tween(picture, seconds, Ease::IN_BACK)
      ->to(Property::SCALE, GONE_SCALE)
      .to(Property::ALPHA, GONE_ALPHA);
}

}  // namespace

BlockerView::BlockerView(GameViewConfig& views, const FieldObjectData& data, ObjectType hidden)
    : BaseView(views, data), _hidden(hidden) {
  if (!isHiddenObject()) return;
  for (int y = 0; y < traits().height; ++y)
    for (int x = 0; x < traits().width; ++x)
      Pictures::put(*this, "cell_window", centerOf({x, y}));
}

bool BlockerView::isHiddenObject() const {
  return traits().rootType == HIDDEN_TARGET || traits().rootType == HIDDEN_FLY;
}

std::string BlockerView::idleName() const {
  const int lives = traits().lives;
  if (traits().rootType == ICE && lives == 1 && _hidden != NONE)
    return _hidden == HIDDEN_TARGET ? "ice4_idle" : "ice3_idle";
  return Assets::getBlockerPicture(traits());
}

void BlockerView::redraw() {
  setPicture({.name = idleName()});
  _image->setVisible(_entrance.expired());
  // What is hidden has one picture, two cells wide, for all its sizes.
  if (isHiddenObject()) {
    _image->setScale(std::min(traits().width, traits().height));
    _image->setRotation(traits().height > traits().width ? -std::numbers::pi / 2 : 0);
  }
  drawBottom();
}

void BlockerView::drawBottom() {
  if (_bottom) _bottom->removeFromParent(true);
  _bottom.reset();
  const int lives = traits().lives;
  std::string picture;
  if (traits().rootType == VINE_2) picture = "root2_bottom";
  if (traits().rootType == ICE_BLOCK && lives <= 2) picture = "ice_block" + std::to_string(lives) + "_bottom";
  if (picture.empty()) return;
  Container& layer = _views.field().getLayerByZOrder(FieldView::MIDDLE_EFFECTS_LAYER);
  _bottom = Pictures::put(layer, picture, center());
}

void BlockerView::dispose() {
  if (_bottom) _bottom->removeFromParent(true);
  BaseView::dispose();
}

void BlockerView::spawn() {
  if (const auto sequence = lookOf(*this).spawn; !sequence.empty()) return playFirst(sequence);
  frames().tween(*_image, 1, Ease::OUT_ELASTIC)->from(Property::SCALE, 0, 1);
}

void BlockerView::grow(ObjectType type) {
  _data.type = type;
  if (const auto sequence = lookOf(*this).grow; !sequence.empty()) return playFirst(sequence);
  redraw();
}

void BlockerView::playFirst(std::string_view sequence) {
  if (const auto earlier = _entrance.lock()) earlier->removeFromParent(true);
  _image->setVisible(false);
  const auto showPicture = [this] {
    _entrance.reset();
    redraw();
  };
  _entrance = AnimationParser::get({.name = sequence, .selfDestroy = true}, *this, {_image->x(), _image->y()},
                                   alive(showPicture));
}

void BlockerView::transform(ObjectType type, double seconds) {
  takeDamage();
  busyFor(seconds);
  _data.type = type;
  if (traits().rootType != CLOUD) return redraw();
  // A cloud turns white, and clears up as a smaller one.
  const auto clearUp = [this, seconds] {
    redraw();
    _image->setBrightness(CLOUD_BRIGHTNESS);
    frames().tween(*_image, seconds)->to(Property::BRIGHTNESS, 0);
  };
  frames().tween(*_image, seconds)->to(Property::BRIGHTNESS, CLOUD_BRIGHTNESS).onComplete(alive(clearUp));
}

void BlockerView::takeDamage() {
  const int lives = traits().lives;
  switch (traits().rootType) {
    case ANTI_MOVE:
      ParticleFactory::start(ParticleKind::ROPE_DESTROY, _views.effects().layer(), center());
      break;
    case ICE:
      ParticleFactory::start(lives == 1 ? ParticleKind::TILE_DESTROY_1 : ParticleKind::TILE_DESTROY_2,
                             _views.field().getLayerByZOrder(FieldView::MIDDLE_EFFECTS_LAYER), center());
      break;
    case VINE_1:
    case VINE_2:
      BoardEffects::showOn(_views.field().getLayerByZOrder(traits().zLayer), BoardEffect::BLUE_GLOW,
                           {posX(), posY()}, {});
      break;
    case ICE_BLOCK:
      burst(ICE_BLOCK_HITS[std::min(std::size_t(lives), std::size(ICE_BLOCK_HITS) - 1)]);
      break;
    default:
      burst(fillIn(lookOf(*this).hit, std::to_string(lives)));
  }
}

void BlockerView::hideAnimation(double seconds) {
  switch (traits().rootType) {
    case BLACK_STORM:
    case WHITE_STORM:
      _image->setVisible(false);
      break;
    case SAND:
      break;
    case CLOUD:
      frames()
          .tween(*_image, seconds)
          ->to(Property::ALPHA, GONE_ALPHA)
          .to(Property::BRIGHTNESS, CLOUD_BRIGHTNESS);
      break;
    default:
      shrink(*_image, seconds);
      if (_bottom && traits().rootType == ICE_BLOCK) shrink(*_bottom, seconds);
  }
}

}  // namespace ravelo
