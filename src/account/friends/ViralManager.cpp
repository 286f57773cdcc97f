#include "account/friends/ViralManager.h"

#include <algorithm>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"

namespace ravelo {

std::string ViralObject::text(std::string_view field, const Value& tokens) const {
  const Value& languages = _texts[field];
  const auto language = Settings::LANGUAGE();
  const auto text = languages[languages.has(language) ? language : "en"].toText();
  return tokens.isMap() ? Locale::replaceTokens(text, tokens) : text;
}

std::optional<ViralObject> ViralManager::getViralObject(std::string_view type) {
  const Value& texts = GameData::viralTokens()[type];
  if (texts.isMap()) return ViralObject(type, texts);
  Debug::warn("ViralManager.getViralObject: " + std::string(type) + " not exists.");
  return std::nullopt;
}

void ViralManager::appRequest(const Ids& receivers, std::string_view type) {
  const auto post = getViralObject(type);
  if (!post) return;
  const auto ids = SocialNetwork::prepareUsersIds(receivers);
  if (ids.empty()) return SocialNetwork::dispatchEventWith(SocialNetworkEvents::APP_REQUESTS_FAIL);
  getPid(type, [ids, post](const std::string& pid) {
    SocialNetwork::process("appRequest", [=](SNProcessor& network) { network.appRequest(ids, *post, pid); });
  });
}

void ViralManager::invite(const Ids& receivers, std::function<void()> callback) {
  const auto post = getViralObject("invite");
  if (!post) return;
  auto& manager = Run::get<ViralManager>();
  manager._whenInvited = std::move(callback);
  SocialNetwork::addEventListener(SocialNetworkEvents::FRIENDS_INVITE_DONE,
                                  manager.listener(&ViralManager::onInvited));
  const auto ids = SocialNetwork::prepareUsersIds(receivers);
  SocialNetwork::process("invite", [=](SNProcessor& network) { network.invite(ids, *post); });
}

void ViralManager::onInvited(const Event& event) {
  SocialNetwork::removeEventListener(SocialNetworkEvents::FRIENDS_INVITE_DONE,
                                     listener(&ViralManager::onInvited));
  const auto callback = std::exchange(_whenInvited, nullptr);
  const Value& uids = event.data["uids"];
  auto& invited = Friends::invitedFriends();
  for (const Value& uid : uids.items()) {
    auto id = SocialNetwork::identityOf(uid.toText());
    if (std::ranges::find(invited, id) == invited.end()) invited.push_back(std::move(id));
  }
  if (callback && uids.size() > 0) callback();
}

// The game server gives each post a number, by which it knows who follows it.
void ViralManager::getPid(std::string_view type, std::function<void(const std::string&)> callback) {
  Http::Request(Urls::PID_URL(), Value::map({{"ak", Framework::user().AuthKey()}, {"messageCode", type}}),
                [callback = std::move(callback)](const Value& answer) { callback(answer.toText()); });
}

}  // namespace ravelo
