#pragma once

#include <memory>

#include "base/Lifetime.h"

namespace ravelo {

class BubbleMain;
class DelayedCall;

// Shows a move when the player has found none for a while.
class DropsHelper : public Lifetime {
 public:
  explicit DropsHelper(BubbleMain& scene) : _scene(scene) {}
  ~DropsHelper() { timerStop(); }

  void timerStart();  // anew
  void timerStop();   // takes away the hint too

 private:
  void showHint();

  BubbleMain& _scene;
  std::shared_ptr<DelayedCall> _timer;
};

}  // namespace ravelo
