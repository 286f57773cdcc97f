#pragma once

#include <memory>

#include "platform/controls/ScrollContainer.h"

namespace ravelo {

class MapAvatar;
class RoadPointSB;
class WorldTile;

// The level map: one world at a time, a tall picture that is scrolled. It is made anew each time the player
// comes to it, and begins by showing what has happened meanwhile: after a win the avatar walks on to the next
// level, which then offers itself to whoever wants to go on.
class Map : public ScrollContainer {
 public:
  explicit Map(int world);
  ~Map() override;

  void dispose() override;

  std::shared_ptr<RoadPointSB> getRoadPoint(int level) const;  // none in other worlds

  // The player wants to go on with the level after the last one: the next map offers it.
  static bool& isNext();
  static int nextLevel();

 private:
  void fit();
  void focus(int level);
  Point spotAt(int level) const;  // of the avatar
  void standAt(int level);
  void walkTo(int level);
  void arriveAt(int level);
  void rest();
  void offerWhatIsNext();

  const int _world;
  const std::shared_ptr<WorldTile> _tile;
  std::shared_ptr<MapAvatar> _avatar;  // none in worlds where the player does not stand
};

}  // namespace ravelo
