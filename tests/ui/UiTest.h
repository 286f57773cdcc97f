#pragma once

#include "../engine/TestRun.h"
#include "base/Json.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"

namespace ravelo {

// A run whose game layer is there. Frames are moved by hand.
class UiTest : public TestRun {
 protected:
  UiTest() {
    Framework::initialize();
    turns(3);
  }

  void seconds(double time) { turns(static_cast<int>(time * Device::FRAMES_PER_SECOND + 0.5)); }
  static void addLayout(std::string_view name, std::string_view json) {
    Framework::assetManager().addAsset(name, Json::parse(json));
  }
};

}  // namespace ravelo
