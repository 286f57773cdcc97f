#include "ui/dialogs/ScreenLoader.h"

#include <algorithm>
#include <utility>

#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Container.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/loop/Device.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {

namespace {

// Seconds.
constexpr double ALPHA_TIME = 0.5;
constexpr double SHOW_TIME = 1.5;
constexpr double LEAVE_TIME = 0.3;

struct Look {
  std::string_view picture;
  Color backdrop;
};
constexpr Look LOOKS[] = {{"screen_loader_combo_bubble", 0x4D8DD0}, {"screen_loader_combo_paint", 0xF98A4A}};

ScreenLoader& self() {
  return Run::get<ScreenLoader>();
}

}  // namespace

void ScreenLoader::show(std::function<void()> callback, std::function<void()> whenCovered) {
  auto& loader = self();
  if (!callback) callback = [] {};
  if (!whenCovered) whenCovered = [] {};
  ++loader._holds;
  switch (loader._state) {
    case State::HIDDEN:
    case State::IN_SHOW:
      loader._whenCovered.push_back(std::move(whenCovered));
      loader._callbacks.push_back(std::move(callback));
      if (loader._state == State::HIDDEN) loader.open();
      return;
    case State::COVERS:
      loader._callbacks.push_back(std::move(callback));
      return frames().guard().run(whenCovered);
    case State::IN_HIDE:
      frames().removeTweens(*loader._stage);
      loader._stage->setAlpha(1);
      loader._backdrop->setVisible(true);
      loader.moveDecor(true);
      loader._state = State::SHOWED;
      break;
    case State::SHOWED:
      break;
  }
  frames().guard().run(whenCovered);
  loader.call(callback);
  loader.riseIfFree();
}

void ScreenLoader::hide() {
  auto& loader = self();
  loader._holds = std::max(loader._holds - 1, 0);
  loader.riseIfFree();
}

void ScreenLoader::hideAfter(const std::function<void()>& work) {
  frames().guard().run(work);
  hide();
}

bool ScreenLoader::isDown() {
  return self()._state != State::HIDDEN && self()._state != State::IN_HIDE;
}

double ScreenLoader::timeToRise() {
  return self()._state == State::HIDDEN ? 0 : ALPHA_TIME;
}

void ScreenLoader::open() {
  _state = State::IN_SHOW;
  const Look& look = LOOKS[MathUtils::random() > 0.5 ? 0 : 1];
  _curtain = SBuilder::build("screen_loader");
  if (!_curtain) _curtain = std::make_shared<Container>();
  _backdrop = _curtain->addChildAt(std::make_shared<Quad>(1, 1, look.backdrop), 0);
  _backdrop->setPivot(0.5, 0.5);
  _stage = elementOf(_curtain, "stage");
  if (!_stage) _stage = _backdrop;
  const auto texture = Framework::assetManager().getTexture(look.picture);
  const auto picture = elementOf<Image>(_curtain, "sign|back");
  if (texture && picture) picture->setTexture(texture);
  fit();
  Framework::addEventListener(Device::RESIZE, listener(&ScreenLoader::fit));
  Framework::stageStarling()->addChild(_curtain);
  _stage->setAlpha(0);
  moveDecor(true);
  fade(1, [this] { onOpaque(); });
}

void ScreenLoader::fit() {
  const double width = Settings::SCENE_WIDTH(), height = Settings::SCENE_HEIGHT();
  _backdrop->setScaleX(width);
  _backdrop->setScaleY(height);
  _curtain->setPosition(width / 2, height / 2);
}

void ScreenLoader::onOpaque() {
  _state = State::COVERS;
  _backdrop->setVisible(true);
  frames().delayCall(SHOW_TIME, alive([this] { onShowed(); }));
  for (const auto& callback : std::exchange(_whenCovered, {}))
    frames().guard().run(callback);
}

void ScreenLoader::onShowed() {
  _state = State::SHOWED;
  for (const auto& callback : std::exchange(_callbacks, {}))
    call(callback);
  riseIfFree();
}

// One that fails will not hide the curtain any more, and keeps no other from its turn.
void ScreenLoader::call(const std::function<void()>& callback) {
  const int holds = _holds;
  bool hasFailed = true;
  frames().guard().run([&] {
    callback();
    hasFailed = false;
  });
  if (hasFailed && _holds >= holds) --_holds;
}

void ScreenLoader::riseIfFree() {
  if (_holds > 0 || _state != State::SHOWED) return;
  _state = State::IN_HIDE;
  moveDecor(false);
  fade(0, [this] {
    _state = State::HIDDEN;
    Framework::removeEventListener(Device::RESIZE, listener(&ScreenLoader::fit));
    _stage.reset();
    _backdrop.reset();
    std::exchange(_curtain, nullptr)->removeFromParent(true);
  });
}

// The sign comes down from above, the guests from below. They leave as they came, before the stage has gone.
void ScreenLoader::moveDecor(bool isComing) {
  const double height = Settings::SCENE_HEIGHT();
  for (const auto& [name, away] : {std::pair{"sign", -height}, {"guests", height / 2}}) {
    const auto part = elementOf(_curtain, name);
    if (!part) continue;
    if (_state == State::IN_SHOW) part->setY(away);
    frames().removeTweens(*part);
    frames()
        .tween(*part, isComing ? ALPHA_TIME : LEAVE_TIME, isComing ? Ease::OUT : Ease::IN)
        ->to(Property::Y, isComing ? 0 : away)
        .ownedBy(*part);
  }
}

// Pictures that fade one over the other look like fog. So the stage does it alone, and the backdrop, which is
// there for a window that it doesn't fill, comes when it is opaque.
void ScreenLoader::fade(double alpha, std::function<void()> whenDone) {
  _backdrop->setVisible(_stage == _backdrop);
  frames().tween(*_stage, ALPHA_TIME)->to(Property::ALPHA, alpha).onComplete(alive(std::move(whenDone)));
}

}  // namespace ravelo
