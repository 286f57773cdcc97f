#include "account/friends/ViralManager.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/PermissionsManager.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/GameData.h"
#include "engine/setup/Urls.h"
#include "engine/storage/SharedObjectManager.h"
#include "engine/transport/Http.h"
#include "engine/transport/Time.h"

namespace ravelo {

namespace {

// Where the day's posts are counted: type -> {date, counter}, since when, how many.
constexpr const char *FEEDS_COUNTER = "feedsCounter", *BEATEN_FRIENDS_COUNTER = "feedsCounterMapAndScore";
constexpr double FEEDS_INTERVAL = 86400;  // seconds
constexpr std::string_view OWN_WALL = "me";

const char* counterOf(std::string_view type) {
  return type == Friends::BEATEN_BY_MAP || type == Friends::BEATEN_BY_SCORE ? BEATEN_FRIENDS_COUNTER
                                                                            : FEEDS_COUNTER;
}

Value feedsCounters(const char* counter) {
  const auto counters =
      SharedObjectManager::hasData(counter) ? SharedObjectManager::getData(counter) : Value();
  return counters.isMap() ? counters : Value::map();
}

bool isOfToday(const Value& feeds) {
  return feeds.has("counter") && feeds.has("date") &&
         Time::serverUnixTime() - feeds["date"].toNumber() < FEEDS_INTERVAL;
}

}  // namespace

std::string ViralObject::text(std::string_view field, const Value& tokens) const {
  const Value& languages = _texts[field];
  const auto language = Settings::LANGUAGE();
  const auto text = languages[languages.has(language) ? language : "en"].toText();
  return tokens.isMap() ? Locale::replaceTokens(text, tokens) : text;
}

std::string ViralObject::image(const Value& tokens) const {
  auto known = tokens.isMap() ? tokens.clone() : Value::map();
  known.set("token_id", token_id);
  known.set("language", Settings::LANGUAGE());
  known.set("network", Settings::NETWORK());
  auto address = SocialNetwork::getSNProcesor().getCorrectImageUrl(text("image", known));
  if (SocialNetwork::isFacebook()) address += "?v=" + Settings::VERSION_ETC();
  return address;
}

Value ViralObject::texts(const Value& tokens) const {
  auto all = Value::map({{"image", image(tokens)}});
  for (const auto* field : {"title", "description", "message", "caption", "actions"})
    all.set(field, text(field, tokens));
  return all;
}

std::optional<ViralObject> ViralManager::getViralObject(std::string_view type) {
  const Value& texts = GameData::viralTokens()[type];
  if (texts.isMap()) return ViralObject(type, texts);
  Debug::warn("ViralManager.getViralObject: " + std::string(type) + " not exists.");
  return std::nullopt;
}

void ViralManager::appRequest(const Ids& receivers, std::string_view type, const Value& tokens) {
  const auto post = getViralObject(type);
  if (!post) return;
  if (SocialNetwork::prepareUsersIds(receivers).empty())
    return SocialNetwork::dispatchEventWith(SocialNetworkEvents::APP_REQUESTS_FAIL);
  getPid(type, [=](const std::string& pid) {
    auto actions = Value::map();
    if (!pid.empty()) actions.set("pid", pid);
    SocialNetwork::process(
        "appRequest", [=](SNProcessor& network) { network.appRequest(receivers, *post, tokens, actions); });
  });
}

void ViralManager::invite(const Ids& receivers, std::function<void()> callback) {
  const auto post = getViralObject("invite");
  if (!post) return;
  auto& manager = Run::get<ViralManager>();
  manager._whenInvited = std::move(callback);
  SocialNetwork::addEventListener(SocialNetworkEvents::FRIENDS_INVITE_DONE,
                                  manager.listener(&ViralManager::onInvited));
  SocialNetwork::process("invite", [=](SNProcessor& network) { network.invite(receivers, *post); });
}

void ViralManager::onInvited(const Event& event) {
  SocialNetwork::removeEventListener(SocialNetworkEvents::FRIENDS_INVITE_DONE,
                                     listener(&ViralManager::onInvited));
  const auto callback = std::exchange(_whenInvited, nullptr);
  Ids invited;
  for (const Value& uid : event.data["uids"].items())
    invited.push_back(SocialNetwork::identityOf(uid.toText()));
  if (invited.empty()) return;
  auto& all = Friends::invitedFriends();
  std::ranges::copy_if(invited, std::back_inserter(all),
                       [&](const auto& id) { return std::ranges::find(all, id) == all.end(); });
  // It thanks the player when they come.
  CommonVariables::MainApp().callLobby("friendsInvited", Value::map({{"uids", Text::join(invited, ",")}}));
  if (callback) callback();
}

// Feeds.

void ViralManager::feed(std::string_view type, const Value& tokens, const Value& actions,
                        std::string_view wall) {
  if (wall != OWN_WALL && Settings::MODE() != "PRODUCTION") {
    const std::string rule(96, '=');
    Debug::warn(
        rule,
        "Feed parameter 'externalIDClean' works only on FACEBOOK, other network can feed only on user "
        "wall!",
        rule);
  }
  const auto post = getViralObject(type);
  if (!post || !SocialNetwork::getSNProcesor().ready())
    return SocialNetwork::dispatchEventWith(SocialNetworkEvents::FEED_FAIL);
  if (!isCanFeed(type)) return SocialNetwork::dispatchEventWith(SocialNetworkEvents::FEED_SUCCESS);

  auto& manager = Run::get<ViralManager>();
  const auto send = [&manager, post, tokens, actions = actions.isMap() ? actions.clone() : Value::map(),
                     wall = std::string(wall)] { manager.sendFeed(*post, tokens, actions, wall); };
  if (wall != OWN_WALL) return send();
  PermissionsManager::requestPermission("publish_actions", [send](bool isGranted) {
    if (isGranted) return send();
    SocialNetwork::dispatchEventWith(SocialNetworkEvents::FEED_FAIL);
  });
}

void ViralManager::sendFeed(const ViralObject& post, const Value& tokens, Value actions,
                            const std::string& wall) {
  getPid(post.token_id, alive([this, post, tokens, actions, wall](const std::string& pid) mutable {
           if (!pid.empty()) actions.set("pid", pid);
           if (SocialNetwork::isFacebook()) actions.set("ref", post.token_id);
           _feedType = post.token_id;
           for (const auto end : {SocialNetworkEvents::FEED_SUCCESS, SocialNetworkEvents::FEED_FAIL})
             SocialNetwork::addEventListener(end, listener(&ViralManager::onFeedDone));
           SocialNetwork::process("feed", [post, tokens, actions, wall](SNProcessor& network) {
             network.feed(post, tokens, actions, wall);
           });
         }));
}

void ViralManager::onFeedDone(const Event& event) {
  for (const auto end : {SocialNetworkEvents::FEED_SUCCESS, SocialNetworkEvents::FEED_FAIL})
    SocialNetwork::removeEventListener(end, listener(&ViralManager::onFeedDone));
  if (event.type == SocialNetworkEvents::FEED_SUCCESS)
    countFeeds(_feedType, 1);
  else if (event.data.has("message"))
    Debug::warn("ViralManager. FEED_FAIL: " + event.data["message"].toText());
}

bool ViralManager::isCanFeed(std::string_view type) {
  return !SocialNetwork::isFacebook() || hasFeedsLeft(type);
}

bool ViralManager::hasFeedsLeft(std::string_view type) {
  const Value counters = feedsCounters(counterOf(type));
  const Value& feeds = counters[type];
  return !isOfToday(feeds) || feeds["counter"].toInt() < Friends::MAX_FEEDS_COUNT_PER_DAY();
}

void ViralManager::countFeeds(const std::string& type, int more) {
  auto counters = feedsCounters(counterOf(type));
  const Value& feeds = counters[type];
  counters.set(type, isOfToday(feeds)
                         ? Value::map({{"date", feeds["date"]}, {"counter", feeds["counter"].toInt() + more}})
                         : Value::map({{"date", Time::serverUnixTime()}, {"counter", more}}));
  SharedObjectManager::setData(counterOf(type), counters);
}

// Stories.

void ViralManager::publishStory(const std::string& action, const std::string& type, const Value& data,
                                bool isExplicit) {
  const auto fail = [] { SocialNetwork::dispatchEventWith(SocialNetworkEvents::PUBLISH_STORY_FAIL); };
  if (!SocialNetwork::getSNProcesor().ready()) return fail();
  if (Settings::MODE() == "LOCAL")  // tests of a developer are nobody's news
    return SocialNetwork::dispatchEventWith(SocialNetworkEvents::PUBLISH_STORY_SUCCESS);
  if (SocialNetwork::isGuest()) {
    fail();
    if (isExplicit)
      SocialNetwork::dispatchEventWith(SocialNetworkEvents::NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK);
    return;
  }
  const auto publish = [=](bool isGranted) {
    if (!isGranted) return fail();
    SocialNetwork::process("publishStory",
                           [=](SNProcessor& network) { network.publishStory(action, type, data); });
  };
  constexpr std::string_view PERMISSION = "publish_actions";
  if (isExplicit)
    PermissionsManager::requestPermission(PERMISSION, publish);
  else
    publish(SocialNetwork::hasPermission(PERMISSION));
}

// The game server gives each post a number, by which it knows who follows it. A post without one is still a
// post.
void ViralManager::getPid(std::string_view type, std::function<void(const std::string&)> callback) {
  const auto goOn = [callback](const Value&) { callback({}); };
  Http::Request(
      Urls::PID_URL(), Value::map({{"ak", Framework::user().AuthKey()}, {"messageCode", type}}),
      [callback](const Value& answer) { callback(answer.isMap() ? "" : answer.toText()); }, {}, goOn, goOn);
}

}  // namespace ravelo
