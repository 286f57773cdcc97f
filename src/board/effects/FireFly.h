#pragma once

#include <memory>
#include <string>

#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"
#include "platform/display/Container.h"

namespace ravelo {

class ParticleSystem;

struct FireFlyLook {
  int id = 0;  // of its flight
  FieldCoord from;
  ObjectType type = ObjectType::NONE;  // what it carries
  ItemColor color = ItemColor::NONE;
  bool dust = false;
};

// A fire-fly on its way over the board. It hums and trails bubbles, and a mark turns on the cell that it is
// after.
class FireFly : public Container {
 public:
  // On the layer above the board.
  static std::shared_ptr<FireFly> create(Container& layer, const FireFlyLook& look);

  void setTargetFly(Point target);
  void flyTo(Point target, double seconds);
  void stop();  // leaves the board; its bubbles stay until they burst
  void dispose() override;

 private:
  void initialize(Container& layer, const FireFlyLook& look);

  std::string _soundChannel;
  std::shared_ptr<ParticleSystem> _trail;
  std::shared_ptr<Node> _mark;
};

}  // namespace ravelo
