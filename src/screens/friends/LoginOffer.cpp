/*
 * Asks the player to log in when the social network code wishes it, and reports a change of
 * network to the caller of begin(). Both wish events lead to the same question in show(), which
 * can also be called directly.
 */
#include "screens/friends/LoginOffer.h"

#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "base/EventDispatcher.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/start/Message.h"

namespace ravelo {

void LoginOffer::begin(std::function<void()> whenAnotherPlays) {
  // The listeners hang on the one shared instance, so they last as long as it does.
  auto& offer = Run::get<LoginOffer>();
  for (const auto wish : {SocialNetworkEvents::NEED_TO_SHOW_CONNECT_TO_SOCIAL_NETWORK,
                          SocialNetworkEvents::NEED_TO_SHOW_UPGRADE_CONNECT_TO_SOCIAL_NETWORK})
    SocialNetwork::addEventListener(wish, offer.listener([](const Event&) { show(); }));
  // The callback is called without a check for emptiness, so begin() needs a real function.
  SocialNetwork::addEventListener(
      SocialNetworkEvents::SOCIAL_NETWORK_CHANGED,
      offer.listener([show = std::move(whenAnotherPlays)](const Event&) { show(); }));
}

void LoginOffer::show() {
  if (!Settings::FB_ENABLED()) return;
  Message::showMessageYesNo("LOGIN_OFFER_DESCRIPTION", "LOGIN_OFFER_TITLE", "LOGIN_OFFER_YES",
                            "LOGIN_OFFER_NO",
                            [] { SocialNetwork::changeNetwork(SocialNetwork::SNCODE_FACEBOOK); });
}

}  // namespace ravelo
