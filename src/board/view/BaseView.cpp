#include "board/view/BaseView.h"

#include "board/effects/AnimationParser.h"
#include "board/view/BoardSpace.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "platform/time/FrameClock.h"

namespace ravelo {

BaseView::BaseView(GameViewConfig& views, const FieldObjectData& data) : _views(views), _data(data) {}

void BaseView::setCell(int x, int y) {
  _data.x = static_cast<std::int16_t>(x);
  _data.y = static_cast<std::int16_t>(y);
}

Point BaseView::center() const {
  return {posX() * CELL_SIZE + traits().width * HALF_CELL_SIZE,
          posY() * CELL_SIZE + traits().height * HALF_CELL_SIZE};
}

void BaseView::hide(double seconds) {
  if (_isBusy) return;
  _isBusy = true;
  takeDamage();
  hideAnimation(seconds);
}

void BaseView::busyFor(double seconds) {
  _isBusy = true;
  frames().delayCall(seconds, alive([this] { _isBusy = false; }));
}

void BaseView::setPicture(const AnimationData& picture) {
  if (_image) _image->removeFromParent(true);
  _image = AnimationParser::get(picture, *this,
                                {traits().width * HALF_CELL_SIZE, traits().height * HALF_CELL_SIZE});
  setChildIndex(*_image, 0);
}

void BaseView::burst(std::string_view clip, double rotation) const {
  if (clip.empty()) return;
  Container& layer = _views.effects().layer();
  const auto play = [&layer, name = std::string(clip), place = center(), rotation] {
    AnimationParser::get({.name = name, .framesPerSecond = 30, .selfDestroy = true}, layer, place)
        ->setRotation(rotation);
  };
  // The view may be gone by then.
  if (_secondsUntilHit > 0)
    frames().delayCall(_secondsUntilHit, layer.alive(play));
  else
    play();
}

std::string BaseView::fillIn(std::string_view name, std::string_view part) {
  constexpr std::string_view GAP = "{0}";
  std::string filled(name);
  const auto gap = filled.find(GAP);
  return gap == std::string::npos ? filled : filled.replace(gap, GAP.size(), part);
}

}  // namespace ravelo
