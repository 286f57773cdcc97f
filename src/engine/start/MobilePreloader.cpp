#include "engine/start/MobilePreloader.h"

#include <algorithm>
#include <cmath>

#include "embedded/loading.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/start/StartLayouts.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/ProgressBar.h"
#include "platform/display/Container.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"

namespace ravelo {

namespace {

// What the picture is drawn for.
constexpr double WIDTH = 1280, HEIGHT = 720;
constexpr std::string_view PICTURES = "loading";       // needed by nothing else
constexpr double PARTY_WIDTH = 360, PARTY_ROOM = 395;  // at each side of the indicator
constexpr double FILL_SECONDS = 0.2, FADE_SECONDS = 0.3;

MobilePreloader& self() {
  return Run::get<MobilePreloader>();
}

}  // namespace

void MobilePreloader::show() {
  self().build();
}

void MobilePreloader::build() {
  if (_isLeaving) clear();
  if (_preloader) return;
  const auto problem = Framework::assetManager().addPack(embedded::loading, PICTURES);
  if (!problem.empty()) Debug::error(problem);
  _preloader = StartLayouts::build("Preloader");
  _preloader->name = "preloader";
  _indicator = _preloader->childNamed<ProgressBar>("indicator");
  _text = _indicator->childNamed<TextField>("txt");

  fit();
  Run::device().addEventListener(Device::RESIZE, listener(&MobilePreloader::fit));
  Framework::stage().addChild(_preloader);
  setProgress(1);
  showProgressMc();
}

// Fills the window as the scene will; what is left over beyond the scene's ratios stays black.
void MobilePreloader::fit() {
  const double width = Run::device().width(), height = Run::device().height();
  if (!_preloader || width <= 0 || height <= 0) return;
  const double ratio = width / height;
  double scale = ratio >= Settings::TARGET_SCREEN_ASPECT_RATIO ? width / WIDTH : height / HEIGHT;
  if (ratio < Settings::MIN_SCREEN_ASPECT_RATIO) scale *= ratio / Settings::MIN_SCREEN_ASPECT_RATIO;
  if (ratio > Settings::MAX_SCREEN_ASPECT_RATIO) scale *= Settings::MAX_SCREEN_ASPECT_RATIO / ratio;
  _preloader->setScale(scale);
  _preloader->setPosition((width - WIDTH * scale) / 2, (height - HEIGHT * scale) / 2);

  // Those who wait beside the indicator have less room in a narrow window.
  const double hidden = std::max(0.0, (WIDTH - width / scale) / 2);
  for (const auto* party : {"party_left", "party_right"})
    if (const auto guests = _preloader->childNamed(party))
      guests->setScale(std::min(1.0, (PARTY_ROOM - hidden) / PARTY_WIDTH));
}

void MobilePreloader::setProgress(int percent) {
  auto& preloader = self();
  if (preloader._preloader && !preloader._isLeaving) preloader.showValue(std::min(percent, 100) / 100.0);
}

void MobilePreloader::showValue(double done) {
  _text->setText(std::to_string(std::lround(done * 100)) + "%");
  _indicator->setValue(done);
}

void MobilePreloader::setText(std::string_view text) {
  if (self()._text) self()._text->setText(text);
}

// Only once the first screen has been drawn behind it: that takes a while, and nothing of this would be seen.
void MobilePreloader::removePreloader() {
  auto& preloader = self();
  if (!preloader._preloader || preloader._isLeaving) return;
  preloader._isLeaving = true;
  preloader._preloader->setTouchable(false);
  NextFrameEvent(preloader._preloader->alive([&preloader] {
    Run::device().topLayer().clock().delayCall(
        0, preloader._preloader->alive([&preloader] { preloader.fadeAway(); }));
  }));
}

void MobilePreloader::fadeAway() {
  FrameClock& clock = Run::device().topLayer().clock();
  const double done = _indicator->value();
  clock.tween(*_preloader, FILL_SECONDS, Ease::OUT)
      ->ownedBy(*_preloader)
      .onUpdate([this, done](double progress) { showValue(done + (1 - done) * progress); });
  clock.tween(*_preloader, FADE_SECONDS, Ease::IN_OUT)
      ->to(Property::ALPHA, 0)
      .delay(FILL_SECONDS)
      .ownedBy(*_preloader)
      .onComplete([this] { clear(); });
}

void MobilePreloader::clear() {
  _isLeaving = false;
  Run::device().removeEventListener(Device::RESIZE, listener(&MobilePreloader::fit));
  _preloader->removeFromParent(true);
  _preloader.reset();
  _indicator.reset();
  _text.reset();
  Framework::assetManager().unload(PICTURES);
}

void MobilePreloader::showProgressMc(const std::function<void()>& callback) {
  if (self()._indicator) self()._indicator->setVisible(true);
  if (callback) callback();
}

void MobilePreloader::hideProgressMc() {
  if (self()._indicator) self()._indicator->setVisible(false);
}

std::shared_ptr<Container> MobilePreloader::preloaderSprite() {
  return self()._preloader;
}

}  // namespace ravelo
