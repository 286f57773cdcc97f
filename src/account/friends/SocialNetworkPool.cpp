#include "account/friends/SocialNetworkPool.h"

#include <algorithm>
#include <memory>

#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "engine/core/Run.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::ptrdiff_t AT_ONCE = 4;
constexpr int PAUSE = 400, PAUSE_ON_FACEBOOK = 100;  // milliseconds

}  // namespace

void SocialNetworkPool::addIDToPool(const std::string& id) {
  auto& pool = Run::get<SocialNetworkPool>();
  if (!SocialNetwork::getUser(id)) {
    auto user = std::make_shared<FwUser>();
    user->setExternalID(id);
    SocialNetwork::addUser(id, std::move(user));
  }
  if (!pool._known.insert(id).second) return;
  if (pool._waiting.empty()) pool.askLater();
  pool._waiting.push_back(id);
}

void SocialNetworkPool::askLater() {
  Run::device().timers().callAfter(SocialNetwork::isFacebook() ? PAUSE_ON_FACEBOOK : PAUSE,
                                   alive([this] { ask(); }));
}

void SocialNetworkPool::ask() {
  if (!HttpChecker::connectionAvailable()) return askLater();
  const auto end = _waiting.begin() + std::min<std::ptrdiff_t>(AT_ONCE, std::ssize(_waiting));
  SNProcessor::Ids strangers;
  std::copy_if(_waiting.begin(), end, std::back_inserter(strangers), [](const std::string& id) {
    const auto user = SocialNetwork::getUser(id);
    return user && (user->FirstName().empty() || user->Photo().empty());
  });
  _waiting.erase(_waiting.begin(), end);
  if (!_waiting.empty()) askLater();
  if (strangers.empty())
    return SocialNetwork::dispatchEventWith(SocialNetworkEvents::EXTERNAL_USERS_DATA_LOADED);
  SocialNetwork::process("loadExternalUsersData",
                         [strangers](SNProcessor& network) { network.loadExternalUsersData(strangers); });
}

}  // namespace ravelo
