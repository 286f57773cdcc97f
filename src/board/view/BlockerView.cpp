#include "board/view/BlockerView.h"

#include "base/MathUtils.h"
#include "board/effects/ParticleFactory.h"
#include "board/view/ColorsView.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "match3/board/FieldModel.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/display/Mesh.h"
#include "platform/text/TextField.h"
#include "ui/text/FontManager.h"

namespace ravelo {
namespace {

FrameClock& frames() {
  return Framework::fStarling()->clock();
}
std::shared_ptr<Image> image(std::string_view name) {
  return std::make_shared<Image>(Framework::assetManager().getTexture(name));
}

}  // namespace

std::string BlockerView::idleName() const {
  const std::string stage = std::to_string(traits().lives);
  switch (traits().rootType) {
    case ObjectType::ANTI_MOVE:
      return "anti_move_idle";
    case ObjectType::DUST:
      return "dust_idle";
    case ObjectType::VINE_1:
      return "root1_idle";
    case ObjectType::VINE_2:
      return "root2_idle";
    case ObjectType::BLACK_STORM:
      return "black_speakers1_idle";
    case ObjectType::WHITE_STORM:
      return "white_speakers" + stage + "_idle";
    case ObjectType::ICE:
      return "ice" + stage + "_idle";
    case ObjectType::CLOUD:
      return "cloud" + stage + "_idle";
    case ObjectType::ICE_BLOCK:
      return "ice_block" + stage + "_idle";
    case ObjectType::SAND:
      return "sand" + stage + "_idle";
    case ObjectType::COLLECTOR:
      return "collector" + stage + "_idle";
    case ObjectType::HIDDEN_TARGET:
      return "hidden_target_2x1_idle";
    case ObjectType::HIDDEN_FLY:
      return "hidden_fly_1x2_idle";
    default:
      return "";
  }
}
void BlockerView::redraw() {
  setPicture(idleName());
  const auto root = traits().rootType;
  if (root == ObjectType::HIDDEN_FLY || root == ObjectType::HIDDEN_TARGET) {
    const int w = traits().width, h = traits().height;
    if (w > 1 && h > 1) _image->setScale(std::min(w, h));
    if (h > w) _image->setRotation(-1.5708);
  }
  if (_bottom) _bottom->removeFromParent(true);
  _bottom.reset();
  std::string bottom;
  if (root == ObjectType::VINE_2) bottom = "root2_bottom";
  if (root == ObjectType::ICE_BLOCK && traits().lives <= 2)
    bottom = "ice_block" + std::to_string(traits().lives) + "_bottom";
  if (!bottom.empty()) {
    _bottom = image(bottom);
    _bottom->alignPivot();
    _bottom->setPosition(center().x, center().y);
    _views.field().getLayerByZOrder(25).addChild(_bottom);
  }
}
void BlockerView::dispose() {
  if (_bottom) _bottom->removeFromParent(true);
  BaseView::dispose();
}
void BlockerView::spawn() {
  frames().tween(*_image, 1, Ease::OUT_ELASTIC)->from(Property::SCALE, 0, 1);
}
void BlockerView::grow(ObjectType type) {
  _data.type = type;
  redraw();
}
void BlockerView::transform(ObjectType type, double seconds) {
  takeDamage();
  _data.type = type;
  redraw();
  busyFor(seconds);
}
void BlockerView::takeDamage() {
  auto& layer = _views.effects().layer();
  const int lives = traits().lives;
  switch (traits().rootType) {
    case ObjectType::ANTI_MOVE:
      ParticleFactory::start(ParticleKind::ROPE_DESTROY, layer, center());
      break;
    case ObjectType::ICE:
      ParticleFactory::start(lives <= 1 ? ParticleKind::TILE_DESTROY_1 : ParticleKind::TILE_DESTROY_2,
                             _views.field().getLayerByZOrder(25), center());
      break;
    case ObjectType::VINE_1:
    case ObjectType::VINE_2:
      _views.effects().showOn(_views.field().getLayerByZOrder(traits().zLayer), BoardEffect::BLUE_GLOW,
                              {posX(), posY()}, {});
      break;
    case ObjectType::BLACK_STORM:
      burst("skeleton_brown_speaker-brown_speaker_off");
      break;
    case ObjectType::WHITE_STORM:
      burst("skeleton_black_speakers-black_speaker_" + std::to_string(lives) + "_off");
      break;
    case ObjectType::ICE_BLOCK: {
      static const char* hits[] = {"", "", "2_2", "2_1", "3_2", "3_1", "4_ribbon"};
      if (lives > 1) burst(std::string("skeleton_boxes_animation-animation_") + hits[lives]);
      break;
    }
    case ObjectType::SAND:
      burst("skeleton_table-animation_" + std::to_string(lives));
      break;
    default:
      break;
  }
}
void BlockerView::hideAnimation(double seconds) {
  switch (traits().rootType) {
    case ObjectType::BLACK_STORM:
    case ObjectType::WHITE_STORM:
      _image->setVisible(false);
      break;
    case ObjectType::SAND:
      break;
    case ObjectType::CLOUD:
      frames().tween(*_image, seconds)->to(Property::ALPHA, 0.2).to(Property::BRIGHTNESS, 0.8);
      break;
    default:
      frames().tween(*_image, seconds, Ease::IN_BACK)->to(Property::SCALE, 0.2).to(Property::ALPHA, 0.2);
      if (_bottom)
        frames().tween(*_bottom, seconds, Ease::IN_BACK)->to(Property::SCALE, 0.2).to(Property::ALPHA, 0.2);
  }
}

}  // namespace ravelo
