#include "account/friends/PermissionsManager.h"

#include <utility>

#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "base/EventDispatcher.h"
#include "engine/core/Run.h"

namespace ravelo {

void PermissionsManager::requestPermission(std::string_view permissions, Callback callback) {
  auto& manager = Run::get<PermissionsManager>();
  manager._permissions = permissions;
  manager._callback = std::move(callback);
  if (SocialNetwork::hasPermission(permissions)) return manager.onUpdated();
  SocialNetwork::addEventListener(SocialNetworkEvents::PERMISSIONS_UPDATED,
                                  manager.listener(&PermissionsManager::onUpdated));
  SocialNetwork::process("requestPermission", [names = manager._permissions](SNProcessor& network) {
    network.requestPermission(names);
  });
}

void PermissionsManager::onUpdated() {
  SocialNetwork::removeEventListener(SocialNetworkEvents::PERMISSIONS_UPDATED,
                                     listener(&PermissionsManager::onUpdated));
  if (const auto callback = std::exchange(_callback, nullptr))
    callback(SocialNetwork::hasPermission(_permissions));
}

}  // namespace ravelo
