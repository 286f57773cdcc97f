#pragma once

#include <memory>

#include "platform/display/Container.h"

namespace ravelo {

class FwUser;

// Somebody on the map: a portrait in a frame whose tip points at the level where that person stands, down and
// to the left of it.
class MapAvatar : public Container {
 public:
  static std::shared_ptr<MapAvatar> ofPlayer();
  static std::shared_ptr<MapAvatar> ofFriendAt(int level);  // none if no friend stands there

  MapAvatar(const std::shared_ptr<FwUser>& user, std::string_view frame);

  // Hops on the spot. Whoever moves it makes it walk.
  void hop(double seconds);

 private:
  const std::shared_ptr<Container> _body = addChild(std::make_shared<Container>());
};

}  // namespace ravelo
