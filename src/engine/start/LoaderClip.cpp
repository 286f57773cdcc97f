#include "engine/start/LoaderClip.h"

#include <numbers>

#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"

namespace ravelo {

namespace {

constexpr double STEP = std::numbers::pi / 12;  // a frame

}  // namespace

LoaderClip::LoaderClip() : Image(Framework::assetManager().getTexture("busy_spinner")) {
  alignPivot();
  play();
}

void LoaderClip::play() {
  addEventListener(NodeEvent::ENTER_FRAME, listener(&LoaderClip::turn));
}
void LoaderClip::stop() {
  removeEventListener(NodeEvent::ENTER_FRAME, listener(&LoaderClip::turn));
}

void LoaderClip::turn() {
  setRotation(rotation() + STEP);
}

}  // namespace ravelo
