#include "screens/map/MapAvatar.h"

#include <string>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkPool.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/time/FrameClock.h"
#include "ui/friends/FriendIcon.h"

namespace ravelo {

MapAvatar::MapAvatar(const std::shared_ptr<FwUser>& user, std::string_view frame) {
  constexpr double PLACE = 4, SIZE = 56;
  _body->addChild(std::make_shared<FriendIcon>(user, SIZE, SIZE))->setPosition(PLACE, PLACE);
  _body->addChild(std::make_shared<Image>(Framework::assetManager().getTexture(frame)));
  setTouchable(false);
}

void MapAvatar::hop(double seconds) {
  constexpr double HEIGHT = 18;
  constexpr int HOPS = 4;
  frames()
      .tween(*_body, seconds / HOPS / 2, Ease::OUT)
      ->to(Property::Y, -HEIGHT)
      .repeat(2 * HOPS, true)
      .ownedBy(*_body);
}

std::shared_ptr<MapAvatar> MapAvatar::ofPlayer() {
  return std::make_shared<MapAvatar>(Framework::user().shared_from_this(), "avatar_player");
}

std::shared_ptr<MapAvatar> MapAvatar::ofFriendAt(int level) {
  const auto id = Friends::lastLevelsFriends()[std::to_string(level)].toText();
  if (id.empty()) return nullptr;
  SocialNetworkPool::addIDToPool(id);  // the game server may know a friend before the network has told of him
  return std::make_shared<MapAvatar>(SocialNetwork::getUser(id), "avatar_friend");
}

}  // namespace ravelo
