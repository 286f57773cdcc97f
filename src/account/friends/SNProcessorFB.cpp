#include "account/friends/SNProcessorFB.h"

#include <memory>
#include <optional>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"

namespace ravelo {

namespace {

using Person = NetworkExtension::Person;
using People = NetworkExtension::People;

void describe(const Person& person, FwUser& user) {
  user.FirstName = person.firstName;
  user.LastName = person.lastName;
  user.PhotoSocial = person.photo;
}

std::string identityOf(std::string_view id) {
  return SocialNetwork::identityOf(id, SocialNetwork::SNCODE_FACEBOOK);
}

// None for people of other networks.
std::optional<std::string> idThere(const std::string& identity) {
  const auto parts = Text::split(identity, "|");
  if (parts.size() > 1 && parts[1] != SocialNetwork::SNCODE_FACEBOOK) return std::nullopt;
  return std::string(parts.front());
}

// A friend may have been met before, as the sender of a letter.
FwUser& meet(const Person& person) {
  const auto id = identityOf(person.id);
  auto user = SocialNetwork::getUser(id);
  if (!user) {
    user = std::make_shared<FwUser>();
    user->setExternalID(id);
    SocialNetwork::addUser(id, user);
  }
  describe(person, *user);
  return *user;
}

}  // namespace

// The player.

void SNProcessorFB::getUserId() {
  _network.logIn(alive([](const NetworkExtension::Login& login) {
    using End = NetworkExtension::Login::End;
    if (login.end == End::DONE)
      return SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
                                              Value::map({{"eid", login.id},
                                                          {"network", SocialNetwork::SNCODE_FACEBOOK},
                                                          {"external_data", login.proof}}));
    if (login.end == End::FAILED) SocialNetwork::dispatchEventWith(SocialNetworkEvents::LOGIN_FAILED);
    SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVING_FAILED);
  }));
}

void SNProcessorFB::disconnect() {
  _permissionsLoaded = false;
  _network.logOut();
}

// Also what he lets the game do: his friends are loaded once that is known.
void SNProcessorFB::loadInfo() {
  requestPermission({});
  _network.loadPeople({NetworkExtension::PLAYER}, alive([](const People& people) {
                        if (!people || people->empty()) return;
                        auto& user = Framework::user();
                        describe(people->front(), user);
                        SocialNetwork::addUser(user.ExternalID(), user.shared_from_this());
                        SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED);
                      }));
}

void SNProcessorFB::requestPermission(std::string_view permissions) {
  Ids names;
  if (!permissions.empty())
    for (const auto name : Text::split(permissions, ","))
      names.emplace_back(name);
  _network.askPermissions(names, alive([this](const Ids& granted) {
                            _grantedPermissions = {granted.begin(), granted.end()};
                            _permissionsLoaded = true;
                            SocialNetwork::dispatchEventWith(SocialNetworkEvents::PERMISSIONS_UPDATED);
                          }));
}

// Others.

void SNProcessorFB::loadFriendsList(bool) {
  _network.loadFriends(alive([](const People& friends) {
    if (!friends)
      return SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOAD_FAILED);
    auto& ids = SocialNetwork::FriendsIDs();
    ids.clear();
    for (const auto& person : *friends) {
      meet(person).isApp = person.plays;
      ids.push_back(identityOf(person.id));
    }
    SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_FRIENDS_DATA_LOADED);
  }));
}

void SNProcessorFB::loadExternalUsersData(const Ids& ids) {
  Ids known;  // there
  for (const auto& identity : ids)
    if (auto id = idThere(identity)) known.push_back(std::move(*id));
  if (known.empty()) return;
  _network.loadPeople(known, alive([](const People& people) {
                        if (!people) return;
                        for (const auto& person : *people) {
                          meet(person);
                          SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_USERS_DATA_LOADED,
                                                           Value::map({{"id", identityOf(person.id)}}));
                        }
                      }));
}

// Posts.

void SNProcessorFB::post(Post::Kind kind, Ids receivers, Value content, Value parameters,
                         std::function<void(const Value&)> onDone,
                         std::function<void(const Value&)> onFailed) {
  _network.post({kind, std::move(receivers), std::move(content), std::move(parameters)},
                alive([onDone = std::move(onDone),
                       onFailed = std::move(onFailed)](const NetworkExtension::Posted& posted) {
                  if (!posted.isDone) return onFailed(Value::map({{"message", posted.note}}));
                  auto uids = Value::list();
                  for (const auto& id : posted.receivers)
                    uids.push(identityOf(id));
                  onDone(Value::map({{"id", posted.note}, {"uids", uids}}));
                }));
}

void SNProcessorFB::appRequest(const Ids& receivers, const ViralObject& object, const Value& tokens,
                               const Value& actions) {
  SNProcessor::appRequest(receivers, object, tokens, actions);
  post(Post::Kind::REQUEST, SocialNetwork::prepareUsersIds(receivers), object.texts(tokens), actions,
       onAppRequestSuccess, onAppRequestFail);
}

// Nobody invited is an answer, too.
void SNProcessorFB::invite(const Ids& receivers, const ViralObject& object) {
  SNProcessor::invite(receivers, object);
  post(Post::Kind::INVITATION, SocialNetwork::prepareUsersIds(receivers), object.texts(), {}, onInvite,
       [](const Value&) { onInvite(Value::map()); });
}

void SNProcessorFB::feed(const ViralObject& object, const Value& tokens, const Value& actions,
                         const std::string& wall) {
  SNProcessor::feed(object, tokens, actions, wall);
  post(Post::Kind::FEED, {idThere(wall).value_or(NetworkExtension::PLAYER)}, object.texts(tokens), actions,
       onFeedSuccess, onFeedFail);
}

void SNProcessorFB::publishStory(const std::string& action, const std::string& type, const Value& data) {
  post(Post::Kind::STORY, {}, Value::map({{"action", action}, {"type", type}}), data, onPublishStorySuccess,
       onPublishStoryFail);
}

}  // namespace ravelo
