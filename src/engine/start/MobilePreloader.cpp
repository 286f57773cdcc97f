#include "engine/start/MobilePreloader.h"

#include <algorithm>

#include "embedded/loading.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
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
constexpr std::string_view PICTURES = "loading";  // needed by nothing else

MobilePreloader& self() {
  return Run::get<MobilePreloader>();
}

}  // namespace

void MobilePreloader::show() {
  self().build();
}

void MobilePreloader::build() {
  if (_preloader) return;
  const auto problem = Framework::assetManager().addPack(embedded::loading, PICTURES);
  if (!problem.empty()) Debug::error(problem);
  _preloader = StartLayouts::build("Preloader");
  _preloader->name = "preloader";
  _indicator = _preloader->childNamed<ProgressBar>("indicator");
  _text = _indicator->childNamed<TextField>("txt");
  removeShadow();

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
}

void MobilePreloader::setProgress(int percent) {
  const auto& preloader = self();
  if (!preloader._preloader) return;
  percent = std::min(percent, 100);
  preloader._text->setText(std::to_string(percent) + "%");
  preloader._indicator->setValue(percent / 100.0);
}

void MobilePreloader::setText(std::string_view text) {
  if (self()._text) self()._text->setText(text);
}

void MobilePreloader::removePreloader() {
  auto& preloader = self();
  if (!preloader._preloader) return;
  Run::device().removeEventListener(Device::RESIZE, preloader.listener(&MobilePreloader::fit));
  preloader._preloader->removeFromParent(true);
  preloader._preloader.reset();
  preloader._indicator.reset();
  preloader._text.reset();
  Framework::assetManager().unload(PICTURES);
}

void MobilePreloader::showProgressMc(const std::function<void()>& callback) {
  if (self()._indicator) self()._indicator->setVisible(true);
  if (callback) callback();
}

void MobilePreloader::hideProgressMc() {
  if (self()._indicator) self()._indicator->setVisible(false);
}

void MobilePreloader::addShadow() {
  setShadowVisible(true);
}
void MobilePreloader::removeShadow() {
  setShadowVisible(false);
}

void MobilePreloader::setShadowVisible(bool visible) {
  const auto& preloader = self()._preloader;
  if (const auto shadow = preloader ? preloader->childNamed("shadow") : nullptr) shadow->setVisible(visible);
}

}  // namespace ravelo
