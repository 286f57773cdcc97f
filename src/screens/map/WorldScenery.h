#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Lifetime.h"
#include "screens/map/Carousel.h"

namespace ravelo {

class Container;
class Node;

// What moves in a world: slowly, little, and never all at once, so that nothing outshines the level that
// waits for the player. Things move by their names in the world's document.
class WorldScenery : public Lifetime {
 public:
  explicit WorldScenery(const Container& world);

  // The player sees what lies between these heights: guests hop and fireworks burst there.
  void advance(double seconds, double top, double bottom);

 private:
  enum class Motion : std::uint8_t { DRIFT, TURN, BOB, ROCK, GLOW, SWELL, BURST, HOP, WAVE };
  struct Thing {
    std::shared_ptr<Node> node;
    Motion motion;
    double x, y, scaleX, alpha;  // as the document has it
    double period;               // seconds
    double phase;                // of a period: each moves in its own time
  };

  void collect(const Container& parent);
  void move(const Thing& thing) const;
  std::shared_ptr<Node> anyInView(Motion motion) const;
  void burstOnce();
  void hop();

  std::vector<Thing> _things;
  std::vector<Carousel> _carousels;
  double _width;
  double _time = 0;
  double _top = 0, _bottom = 0;
};

}  // namespace ravelo
