#pragma once

#include <memory>

#include "platform/display/Container.h"

namespace ravelo {

class FwUser;
class Image;

// The picture of one person, the player or a friend: a portrait of the game, and a faceless one for those who
// have none. It follows that person's record. Photos of social networks are not loaded: no network is there.
class FriendIcon : public Container {
 public:
  // Nobody: the faceless one.
  FriendIcon(const std::shared_ptr<FwUser>& user, double width, double height);

  void update(FwUser& user);

 private:
  const std::shared_ptr<Image> _portrait;
};

}  // namespace ravelo
