#pragma once

#include <array>
#include <functional>
#include <memory>

#include "match3/catalogue/ItemColor.h"
#include "platform/display/Container.h"

namespace ravelo {

class ParticleSystem;

// A star full of paint on its way to the drop that it will colour. It spins, and sparks stay behind.
class FlyPaintEffect : public Container {
 public:
  struct Way {
    Point start, end;
    double seconds;
    double sweep;  // how far it swings out; 0 is straight
  };
  // Of a flight over a layer. It is gone when it tells its end.
  static void show(Container& layer, const Way& way, ItemColor color, std::function<void()> onEnd);
  void dispose() override;  // its sparks stay until they go out

 private:
  void initialize(Container& layer, Point start, ItemColor color);
  void moveTo(Point place);

  std::array<std::shared_ptr<ParticleSystem>, 2> _tails;
};

}  // namespace ravelo
