#include "board/view/BaseView.h"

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

}  // namespace

BaseView::BaseView(GameViewConfig& views, const FieldObjectData& data) : _views(views), _data(data) {
  addEventListener(NodeEvent::ADDED_TO_STAGE, listener([this](const Event&) {
                     if (!_image) redraw();
                   }));
}
void BaseView::setPicture(const std::string& prefix) {
  if (_image) _image->removeFromParent(true);
  _image = std::make_shared<Clip>(Framework::assetManager().getTextures(prefix), 20);
  _image->alignPivot();
  _image->setPosition(32 * traits().width, 32 * traits().height);
  addChildAt(_image, 0);
}
void BaseView::burst(const std::string& prefix, double fps) {
  const auto clip = std::make_shared<Clip>(Framework::assetManager().getTextures(prefix), fps);
  if (clip->frameCount() < 2) return;
  clip->setLoop(false);
  clip->alignPivot();
  clip->setPosition(center().x, center().y);
  clip->addEventListener(Clip::COMPLETE,
                         clip->listener([&node = *clip](const Event&) { node.removeFromParent(true); }));
  _views.effects().layer().addChild(clip);
  frames().add(clip);
}
void BaseView::busyFor(double seconds) {
  _isHide = true;
  frames().delayCall(seconds, alive([this] { _isHide = false; }));
}
void BaseView::hide(double seconds) {
  if (_isHide) return;
  _isHide = true;
  takeDamage();
  hideAnimation(seconds);
}

}  // namespace ravelo
