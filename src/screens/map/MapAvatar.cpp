#include "screens/map/MapAvatar.h"

#include <string>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "ui/friends/FriendIcon.h"

namespace ravelo {

MapAvatar::MapAvatar(const std::shared_ptr<FwUser>& user, std::string_view frame) {
  constexpr double PLACE = 4, SIZE = 56;
  addChild(std::make_shared<FriendIcon>(user, SIZE, SIZE))->setPosition(PLACE, PLACE);
  addChild(std::make_shared<Image>(Framework::assetManager().getTexture(frame)));
  setTouchable(false);
}

std::shared_ptr<MapAvatar> MapAvatar::ofPlayer() {
  return std::make_shared<MapAvatar>(Framework::user().shared_from_this(), "avatar_player");
}

std::shared_ptr<MapAvatar> MapAvatar::ofFriendAt(int level) {
  const auto id = Friends::lastLevelsFriends()[std::to_string(level)].toText();
  return id.empty() ? nullptr : std::make_shared<MapAvatar>(SocialNetwork::getUser(id), "avatar_friend");
}

}  // namespace ravelo
