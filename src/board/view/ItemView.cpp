#include "board/view/ItemView.h"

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
std::string letter(ItemColor c) {
  return c == ItemColor::BLACK ? "k" : c == ItemColor::NONE ? "" : std::string(nameOf(c).substr(0, 1));
}
std::string format(std::string text, const std::string& value) {
  const auto at = text.find("{0}");
  return at == std::string::npos ? text : text.replace(at, 3, value);
}

}  // namespace

std::string ItemView::idleName() const {
  static const std::map<ObjectType, const char*> names{{ObjectType::DEFAULT, "default_{0}_idle"},
                                                       {ObjectType::HORIZONTAL, "horizontal_{0}_idle"},
                                                       {ObjectType::VERTICAL, "vertical_{0}_idle"},
                                                       {ObjectType::BOMB, "bomb_{0}_idle"},
                                                       {ObjectType::CHARGED_BOMB, "bomb_active_{0}_idle"},
                                                       {ObjectType::CHARGED_BIG_BOMB, "bomb_active_{0}_idle"},
                                                       {ObjectType::PAINT, "paint_{0}_idle"},
                                                       {ObjectType::COLOR_BOMB, "color_bomb_idle"},
                                                       {ObjectType::FLY, "fly_bubble_{0}_idle"},
                                                       {ObjectType::CONTAINER, "container_{0}_idle"},
                                                       {ObjectType::STONE, "stone_idle"},
                                                       {ObjectType::BUBBLE, "bubble_idle"},
                                                       {ObjectType::STUCK, "stuck_idle"}};
  const auto found = names.find(traits().rootType);
  return found == names.end() ? "" : format(found->second, letter(color()));
}
void ItemView::redraw() {
  setPicture(idleName());
  if (traits().charged) charge();
}
void ItemView::setColor(ItemColor color) {
  _data.color = color;
  redraw();
}
void ItemView::combine(double seconds, int toX, int toY) {
  busyFor(seconds);
  frames().tween(*_image, seconds)->to(Property::BRIGHTNESS, 0.5);
  frames().tween(*this, seconds, Ease::IN_BACK)->to(Property::X, toX * 64).to(Property::Y, toY * 64);
}
void ItemView::charge() {
  if (_charged) return;
  _charged = true;
  _image->setScale(1);
  _image->setPosition(32, 40);
  frames().tween(*_image, 0.2, Ease::OUT)->to(Property::Y, 32).repeat(0, true).ownedBy(*_image);
}
std::shared_ptr<Node> ItemView::makeIdlePicture() const {
  auto i = image(idleName());
  i->alignPivot();
  return i;
}
void ItemView::takeDamage() {
  if (traits().rootType == ObjectType::DEFAULT) burst("hearts_destroy");
}
void ItemView::hideAnimation(double seconds) {
  if (traits().rootType == ObjectType::FLY) return _image->setVisible(false);
  frames().tween(*_image, seconds, Ease::OUT)->to(Property::SCALE, 0.5);
  frames().tween(*_image, seconds / 2)->to(Property::ALPHA, 0).delay(seconds / 2);
}

}  // namespace ravelo
