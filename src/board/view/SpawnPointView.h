#pragma once

#include <memory>
#include <vector>

#include "match3/level/LevelConfig.h"
#include "platform/display/Container.h"

namespace ravelo {

class Event;

// A hatch behind a cell, with pictures of the special drops that may come out of it: one, two side by side,
// or more in turn.
class SpawnPointView : public Container {
 public:
  // None where only plain drops come out.
  static std::shared_ptr<SpawnPointView> viewFactory(const SpawnPointData& point);
  explicit SpawnPointView(const SpawnPointData& point);

 private:
  void onFrame(const Event& event);
  void showNext();

  std::vector<std::shared_ptr<Node>> _icons;  // of all kinds but plain drops; none for what has no picture
  std::size_t _shown = 0;
  double _secondsLeft = 0;
};

}  // namespace ravelo
