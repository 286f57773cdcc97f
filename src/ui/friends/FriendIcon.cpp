#include "ui/friends/FriendIcon.h"

#include "account/friends/SocialNetworkPool.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Quad.h"
#include "platform/http/HttpClient.h"
#include "ui/resources/ResourcesConfig.h"
#include "ui/resources/SourcesManager.h"

namespace ravelo {

FriendIcon::FriendIcon(const std::shared_ptr<FwUser>& user, double width, double height)
    : _width(width),
      _height(height),
      _portrait(
          addChild(std::make_shared<Image>(Framework::assetManager().getTexture(ResourcesConfig::avaMale)))) {
  _portrait->setWidth(width);
  _portrait->setHeight(height);
  if (!user) return;
  if (!user->isBot) SocialNetworkPool::addIDToPool(user->ExternalID());
  user->addUserSprite(*this);
}

void FriendIcon::update(FwUser& user) {
  const auto& assets = Framework::assetManager();
  auto portrait = assets.getTexture(user.Photo());
  if (!portrait)
    portrait = assets.getTexture(user.Sex() == FwUserConsts::FEMALE ? ResourcesConfig::avaFemale
                                                                    : ResourcesConfig::avaMale);
  if (portrait) _portrait->setTextureKeepSize(portrait);
  if (user.Photo() != _photo) showPhoto(user.Photo());
}

// It lies over the portrait and covers it, whatever its proportions.
void FriendIcon::showPhoto(const std::string& address) {
  _photo = address;
  if (const auto old = childNamed("photoHolder")) old->removeFromParent(true);
  if (!isWebAddress(address)) return;
  const auto holder = addChild(std::make_shared<Container>());
  holder->name = "photoHolder";
  holder->setClip(Rectangle{0, 0, _width, _height});
  const auto size = holder->addChild(std::make_shared<Quad>(_width, _height));
  size->name = "stretcher";
  size->setVisible(false);
  SourcesManager::loadSource(holder, address, {.fit = SourcesManager::Fit::COVER});
}

}  // namespace ravelo
