#include "account/friends/Friends.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/JsonUtil.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/start/Message.h"
#include "engine/transport/Http.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

Friends& self() {
  return Run::get<Friends>();
}

}  // namespace

// Loading

void Friends::loadFriendsInfo() {
  auto& friends = self();
  if (friends._loaded || std::exchange(friends._loading, true)) return;
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED,
                                  friends.listener(&Friends::onListLoaded));
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED,
                                  friends.listener(&Friends::onListFailed));
  SocialNetwork::loadFriendsList();
}

void Friends::stopListening() {
  SocialNetwork::removeEventListener(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED,
                                     listener(&Friends::onListLoaded));
  SocialNetwork::removeEventListener(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED,
                                     listener(&Friends::onListFailed));
}

void Friends::onListFailed() {
  stopListening();
  _loading = false;
}

void Friends::onListLoaded() {
  stopListening();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_READY);
  updateFriendsLists();
  const auto& ids = SocialNetwork::isFacebook() ? _inApp : _all;
  if (ids.empty()) return finish({});
  const auto fail = alive([this](const Value&) {
    _loading = false;
    SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED);
  });
  Http::Request(Urls::FRIENDS_INFO_URL(),
                Value::map({{"ids", Text::join(ids, ",")}, {"auth_key", Framework::user().AuthKey()}}),
                alive([this](const Value& answer) { finish(answer); }), {}, fail, fail);
}

void Friends::finish(const Value& answer) {
  if (answer.has("error")) {
    Message::showError(answer["error"].toText());
  } else {
    for (const auto& [id, account] : answer["friends"].entries())
      if (const auto user = isFriend(id) ? SocialNetwork::getUser(id) : nullptr)
        FwUser::updateUser(account, *user);
  }
  updateFriendsLists();
  _loaded = true;
  _loading = false;
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::INTERNAL_FRIENDS_DATA_READY);
  if (Settings::FB_ENABLED()) loadLevels();
}

void Friends::loadLevels() {
  constexpr int NEXT_TRY = 5000;  // milliseconds
  auto friends = Value::list();
  for (const auto& id : _inApp)
    friends.push(id);
  const auto tryAgain = alive(
      [this](const Value&) { Run::device().timers().callAfter(NEXT_TRY, alive([this] { loadLevels(); })); });
  Application::askLobby("get_friends_levels_for_map", Value::map({{"friends", JsonUtil::encode(friends)}}),
                        alive([this](const Value& answer) {
                          if (answer["levels"].isMap()) _lastLevels = answer["levels"];
                        }),
                        tryAgain);
}

bool& Friends::friendsLoaded() {
  return self()._loaded;
}

void Friends::forget() {
  auto& friends = self();
  friends.silence();  // answers about them may be on their way
  friends._loaded = friends._loading = false;
  friends._lastLevels = {};
  friends._scoreList = Value::list();
  friends._invited.clear();
  updateFriendsLists();
}

// Lists

void Friends::updateFriendsLists() {
  auto& friends = self();
  friends._all = SocialNetwork::getUsersIDs("full");
  friends._inApp = SocialNetwork::getUsersIDs("app");
  friends._notInApp = SocialNetwork::getUsersIDs("notapp");
  for (auto* list :
       {&friends._gifted, &friends._notGifted, &friends._helpRequested, &friends._notHelpRequested})
    list->clear();
  for (const auto& id : friends._all) {
    const auto user = SocialNetwork::getUser(id);
    if (!user) continue;
    if (user->Gift() == 0)
      friends._gifted.push_back(id);
    else if (user->isApp())
      friends._notGifted.push_back(id);
    if (user->HelpRequest() == 0)
      friends._helpRequested.push_back(id);
    else if (user->isApp())
      friends._notHelpRequested.push_back(id);
  }
}

Friends::Ids& Friends::allFriends() {
  return self()._all;
}
Friends::Ids& Friends::inAppFriends() {
  return self()._inApp;
}
Friends::Ids& Friends::notInAppFriends() {
  return self()._notInApp;
}
Friends::Ids& Friends::giftedFriends() {
  return self()._gifted;
}
Friends::Ids& Friends::notGiftedFriends() {
  return self()._notGifted;
}
Friends::Ids& Friends::helpRequestedFriends() {
  return self()._helpRequested;
}
Friends::Ids& Friends::notHelpRequestedFriends() {
  return self()._notHelpRequested;
}
Friends::Ids& Friends::invitedFriends() {
  return self()._invited;
}
bool Friends::isFriend(std::string_view externalId) {
  const auto& all = allFriends();
  return std::find(all.begin(), all.end(), externalId) != all.end();
}

// The game's own three

const std::vector<std::shared_ptr<FwUser>>& Friends::bots() {
  auto& bots = self()._bots;
  if (!bots.empty()) return bots;
  struct Bot {
    std::string id, name;
    int sex;
  };
  const Bot all[] = {{"bot_3", "Mira", FwUserConsts::FEMALE},
                     {"bot_2", "Leo", FwUserConsts::MALE},
                     {"bot_1", "Tom", FwUserConsts::MALE}};
  for (const auto& [id, name, sex] : all) {
    const auto& bot = bots.emplace_back(std::make_shared<FwUser>());
    bot->isBot = true;
    bot->setExternalID(id);
    bot->FirstName = name;
    bot->PhotoSocial = "avatar_" + id;  // a picture of the game
    bot->Sex = sex;
  }
  return bots;
}

std::shared_ptr<FwUser> Friends::getBotById(std::string_view id) {
  for (const auto& bot : bots())
    if (bot->ExternalIDClean() == id) return bot;
  return nullptr;
}

Value& Friends::lastLevelsFriends() {
  return self()._lastLevels;
}
Value& Friends::friendsScoreListTEMP() {
  return self()._scoreList;
}

// Posts

int Friends::MAX_FEEDS_COUNT_PER_DAY() {
  constexpr int USUAL = 3;
  constexpr const char* NAME = "MAX_FEEDS_COUNT_PER_DAY";
  return Settings::hasSetting(NAME) ? Settings::getSetting(NAME).leadingInt() : USUAL;
}

bool Friends::mayPost(const std::string& kind) {
  return self()._postKinds.contains(kind) && ViralManager::hasFeedsLeft(kind);
}

void Friends::setMayPost(const std::string& kind, bool may) {
  ViralManager::countFeeds(kind, 0);  // a new day begins with the offer
  if (may)
    self()._postKinds.insert(kind);
  else
    self()._postKinds.erase(kind);
}

}  // namespace ravelo
