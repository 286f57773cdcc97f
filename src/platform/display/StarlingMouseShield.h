#pragma once

#include "platform/display/Stage.h"

namespace ravelo {

// Keeps a press on something of the top layer from the game beneath it. One that has begun in the game goes
// on there, also across the top layer: TouchRouter leaves a press where it began.
class StarlingMouseShield {
 public:
  // The stage of the top layer. Only the first one counts.
  void activate(const Stage& stage) {
    if (!_stage) _stage = &stage;
  }
  void deactivate() { _stage = nullptr; }

  bool stops(const Node& hit) const { return _stage && hit.stage() == _stage && &hit != _stage; }

 private:
  const Stage* _stage = nullptr;
};

}  // namespace ravelo
