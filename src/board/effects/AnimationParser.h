#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "platform/geometry/Point.h"

namespace ravelo {

class Clip;
class Container;

// What a moving picture of the board shows, and how it plays.
struct AnimationData {
  std::string_view name;  // what the names of its frames begin with
  double framesPerSecond = 20;
  bool loop = true;
  double delay = 0;          // a gesture now and then, about so many seconds apart; it doesn't loop then
  bool selfDestroy = false;  // plays once and is gone
  bool reverse = false;      // from its last frame to the first
};

namespace AnimationParser {

// Centred on a point of the layer, and playing. A single frame stands still.
//
// What destroys itself tells when it has. It does so too where its frames are missing, but not when it is
// taken away before its end.
std::shared_ptr<Clip> get(const AnimationData& data, Container& layer, Point center,
                          std::function<void()> onEnd = nullptr);

// Begins after a while: about the delay, or within half a minute where there is none. Never twice after the
// same time, or the whole board would nod at once.
void playWithDelay(Clip& clip, double delay = 0);

// To another layer; one that was taken away stays away.
void setNewContainer(const std::shared_ptr<Clip>& clip, Container& layer);

}  // namespace AnimationParser

}  // namespace ravelo
