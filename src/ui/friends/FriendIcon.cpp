#include "ui/friends/FriendIcon.h"

#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "ui/resources/ResourcesConfig.h"

namespace ravelo {

FriendIcon::FriendIcon(const std::shared_ptr<FwUser>& user, double width, double height)
    : _portrait(
          addChild(std::make_shared<Image>(Framework::assetManager().getTexture(ResourcesConfig::avaMale)))) {
  _portrait->setWidth(width);
  _portrait->setHeight(height);
  if (user) user->addUserSprite(*this);
}

void FriendIcon::update(FwUser& user) {
  const auto& assets = Framework::assetManager();
  auto portrait = assets.getTexture(user.Photo());
  if (!portrait)
    portrait = assets.getTexture(user.Sex() == FwUserConsts::FEMALE ? ResourcesConfig::avaFemale
                                                                    : ResourcesConfig::avaMale);
  if (portrait) _portrait->setTextureKeepSize(portrait);
}

}  // namespace ravelo
