#include "account/facade/ApplicationListeners.h"

#include <string_view>
#include <utility>

#include "account/analytics/AnalyticsManager.h"
#include "account/facade/Reminders.h"
#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/server/ScreenHooks.h"
#include "base/ObjectUtils.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"
#include "engine/transport/Http.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

ApplicationListeners& self() {
  return Run::get<ApplicationListeners>();
}

}  // namespace

void ApplicationListeners::addListeners() {
  auto& all = self();
  const std::pair<std::string_view, Listener> listeners[] = {
      {FwEventType::LANGUAGE_CHANGED, all.listener(&ApplicationListeners::onLanguageChanged)},
      {SocialNetworkEvents::EXTERNAL_USER_DATA_LOADED, all.listener(&ApplicationListeners::onProfileLoaded)},
      {SocialNetworkEvents::LOGIN_FAILED, all.listener(&ApplicationListeners::onLoginFailed)},
      {SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, all.listener(&ApplicationListeners::onNetworkChanged)},
      {SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
       all.listener(&ApplicationListeners::onNetworkNotChanged)},
      {SocialNetworkEvents::SOCIAL_NETWORK_CHOOSE_BALANCE,
       all.listener(&ApplicationListeners::onChooseBalance)},
  };
  for (const auto& [type, listener] : listeners)
    Framework::addEventListener(type, listener);
  Run::device().addEventListener(Device::ACTIVATE, all.listener(&ApplicationListeners::onReturn));
  Reminders::begin();
  if (SocialNetwork::isFacebook()) loadInvited();
}

// He may have played elsewhere meanwhile: on a web page, or another device. What he does next never waits for
// more than one such question.
void ApplicationListeners::onReturn() {
  if (Http::waitingSyncRequests() == 0) CommonVariables::MainApp().glanceAtUserData();
}

void ApplicationListeners::onLanguageChanged() {
  Framework::user().locale = Settings::LANGUAGE();
}

void ApplicationListeners::onProfileLoaded() {
  AnalyticsManager::sendUserInitialData();  // the first time only
}

void ApplicationListeners::onLoginFailed() {
  if (Framework::applicationIsReady())  // until then the loading screen tells it
    Message::showError("dont_connect_to_facebook_description", "dont_connect_to_facebook_title");
}

// Friends.

// Whoever was invited is not offered again, on this device or another.
void ApplicationListeners::loadInvited() {
  CommonVariables::MainApp().callLobby("getInvitedIds", {}, [](const Value& answer) {
    const Value ids = ObjectUtils::toArray(answer["uids"]);
    for (const Value& id : ids.items())
      Friends::invitedFriends().push_back(SocialNetwork::identityOf(id.toText()));
  });
}

void ApplicationListeners::loadPermittedFriends() {
  if (SocialNetwork::isPermissionsLoaded()) return self().onPermissionsUpdated();
  SocialNetwork::addEventListener(SocialNetworkEvents::PERMISSIONS_UPDATED,
                                  self().listener(&ApplicationListeners::onPermissionsUpdated));
}

void ApplicationListeners::onPermissionsUpdated() {
  SocialNetwork::removeEventListener(SocialNetworkEvents::PERMISSIONS_UPDATED,
                                     listener(&ApplicationListeners::onPermissionsUpdated));
  if (SocialNetwork::hasPermission("user_friends")) Friends::loadFriendsInfo();
}

// The network. Popups wait while the player is asked which balance is his.

void ApplicationListeners::onNetworkChanged(const Event& event) {
  ScreenHooks::get().startPopups();
  if (event.data["userData"]["account"].isNone()) CommonVariables::MainApp().updateUserData();
  SocialNetwork::loadInfo();
  loadPermittedFriends();
  loadInvited();
  MessageCenter::updateMessages(false);
}

void ApplicationListeners::onNetworkNotChanged() {
  ScreenHooks::get().startPopups();
}

void ApplicationListeners::onChooseBalance() {
  ScreenHooks::get().stopPopups();
}

}  // namespace ravelo
