#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/display/Container.h"

namespace ravelo {

class FwUser;
class Image;

// The picture of one person, the player or a friend: the photo of the social network, or a portrait of the
// game. Until a photo has come, and for those who have none, a faceless one stands there. It follows that
// person's record, and asks the network for one that is not known yet.
class FriendIcon : public Container {
 public:
  // Nobody: the faceless one.
  FriendIcon(const std::shared_ptr<FwUser>& user, double width, double height);

  void update(FwUser& user);

 private:
  void showPhoto(const std::string& address);

  const double _width, _height;
  const std::shared_ptr<Image> _portrait;
  std::string _photo;  // its address
};

}  // namespace ravelo
