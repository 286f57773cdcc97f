#include "account/friends/SocialNetwork.h"

#include <algorithm>

#include "account/friends/Friends.h"
#include "account/friends/NetworkChange.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SNProcessorFB.h"
#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// Marks ids that must never get a request.
constexpr std::string_view RESERVED_RECEIVER = "test";
constexpr std::string_view GET_USER_ID = "getUserId";

SocialNetwork& self() {
  return Run::get<SocialNetwork>();
}

}  // namespace

bool SocialNetwork::isGuest() {
  return Settings::NETWORK() == SNCODE_GUEST;
}
bool SocialNetwork::isFacebook() {
  return Settings::NETWORK() == SNCODE_FACEBOOK;
}

// Where there is no extension for a network, the guest's processor serves it.
SNProcessor& SocialNetwork::getSNProcesor(std::string_view network) {
  const std::string code(network.empty() ? std::string_view(Framework::user().Network()) : network);
  auto& processors = self()._processors;
  if (const auto known = processors.find(code); known != processors.end()) return *known->second;
  std::shared_ptr<SNProcessor> processor;
  if (auto* extension = Run::device().network(); extension && code == SNCODE_FACEBOOK) {
    processor = std::make_shared<SNProcessorFB>(*extension);
  } else {
    if (!self()._guest) self()._guest = std::make_shared<SNProcessorGuest>();
    processor = self()._guest;
  }
  processor->appOwnerExternalID = Settings::getSetting("APP_OWNER_ID", false).toText();
  return *(processors[code] = std::move(processor));
}

void SocialNetwork::process(std::string_view operation, std::function<void(SNProcessor&)> call,
                            std::string_view network) {
  auto& processor = getSNProcesor(network);
  if (processor.ready())
    call(processor);
  else
    processor.addProcessToQueue(operation, std::move(call));
}

void SocialNetwork::getUserId(std::string_view network) {
  process(
      GET_USER_ID, [](SNProcessor& processor) { processor.getUserId(); }, network);
}
bool SocialNetwork::giveUpUserId(std::string_view network) {
  auto& processor = getSNProcesor(network);
  processor.removeProcessFromQueue(GET_USER_ID);
  return !processor.ready();
}
void SocialNetwork::loadInfo() {
  process("loadInfo", [](SNProcessor& processor) { processor.loadInfo(); });
}
void SocialNetwork::loadFriendsList(bool force) {
  process("loadFriendsList", [force](SNProcessor& processor) { processor.loadFriendsList(force); });
}
int& SocialNetwork::likes() {
  return self()._likes;
}
bool SocialNetwork::isPermissionsLoaded() {
  return getSNProcesor().permissionsLoaded();
}
bool SocialNetwork::hasPermission(std::string_view permissions) {
  const auto names = Text::split(permissions, ",");
  return std::all_of(names.begin(), names.end(),
                     [](std::string_view name) { return getSNProcesor().hasPermission(name); });
}

void SocialNetwork::changeNetwork(std::string_view to) {
  Run::get<NetworkChange>().changeNetwork(to);
}
void SocialNetwork::setActiveBalance(std::string_view activeBalance) {
  Run::get<NetworkChange>().setActiveBalance(activeBalance);
}
void SocialNetwork::disconnect() {
  Run::get<NetworkChange>().disconnect();
}

SocialNetwork::Register& SocialNetwork::Users() {
  return self()._users;
}

void SocialNetwork::addUser(std::string_view externalId, std::shared_ptr<FwUser> user) {
  for (auto& [id, known] : Users())
    if (id == externalId) {
      known = std::move(user);
      return;
    }
  Users().emplace_back(externalId, std::move(user));
}

std::vector<std::string>& SocialNetwork::FriendsIDs() {
  return self()._friendsIDs;
}

std::string SocialNetwork::identityOf(std::string_view externalId, std::string_view network) {
  std::string identity(externalId);
  if (identity.find('|') == identity.npos)
    identity.append("|").append(network.empty() ? Settings::NETWORK() : std::string(network));
  return identity;
}

std::shared_ptr<FwUser> SocialNetwork::getUser(std::string_view externalId, std::string_view network) {
  const auto identity = identityOf(externalId, network);
  for (const auto& [id, user] : Users())
    if (id == identity) return user;
  return Friends::getBotById(externalId);
}

std::vector<std::string> SocialNetwork::getUsersIDs(std::string_view types, bool sorted, bool friends) {
  if (isGuest()) return {};
  std::vector<std::shared_ptr<FwUser>> found;
  const auto& friendsIDs = FriendsIDs();
  const auto isFriend = [&](FwUser& user) {
    return std::find(friendsIDs.begin(), friendsIDs.end(), user.ExternalID()) != friendsIDs.end();
  };
  for (const auto& [id, user] : Users()) {
    if (user->isFrameworkUser() || (types != "full" && types != (user->isApp() ? "app" : "notapp"))) continue;
    if (friends && !isFriend(*user)) continue;
    if (std::find(found.begin(), found.end(), user) == found.end()) found.push_back(user);
  }
  if (sorted)
    std::stable_sort(found.begin(), found.end(), [](const auto& left, const auto& right) {
      return std::pair(left->isApp(), left->Level()) > std::pair(right->isApp(), right->Level());
    });
  std::vector<std::string> ids;
  for (const auto& user : found)
    ids.push_back(user->ExternalID());
  return ids;
}

std::vector<std::string> SocialNetwork::prepareUsersIds(const std::vector<std::string>& uids) {
  const auto owner = Settings::getSetting("APP_OWNER_ID", false).toText();
  std::vector<std::string> receivers;
  for (const auto& uid : uids) {
    if (uid.find(RESERVED_RECEIVER) != uid.npos) continue;
    const auto parts = Text::split(uid, "|");
    if (parts.size() > 1 && parts[1] != Settings::NETWORK()) continue;
    if (parts.front() != owner && parts.front() != Framework::user().ExternalIDClean())
      receivers.emplace_back(parts.front());
  }
  return receivers;
}

}  // namespace ravelo
