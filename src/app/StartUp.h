#pragma once

#include "base/Lifetime.h"

namespace ravelo {

// Takes the game from its launch to the first screen, behind the loading screen.
class StartUp : public Lifetime {
 public:
  void begin();

 private:
  void onFrameworkInitialized();
  void loadPacks();
};

}  // namespace ravelo
