#include "account/friends/MobilePreConnectToFacebook.h"

#include <string>
#include <utility>

#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "engine/core/Run.h"
#include "engine/device/MobileSetup.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "engine/start/MessageNative.h"
#include "engine/start/MobilePopups.h"
#include "engine/start/MobilePreloader.h"

namespace ravelo {

namespace {

std::string text(std::string_view key) {
  return MobileSetup::hardcodedToken(key, Settings::LANGUAGE());
}

// "Guest: Level 7, 120 coins"
std::string describe(std::string_view name, const Value& balance) {
  return text(name) + ": " + Locale::TEx("LEVEL_TITLE", balance["level"]) + ", " +
         Locale::applyNumberSuffix(balance["coins"].toNumber(), Locale::T("coins"));
}

}  // namespace

void MobilePreConnectToFacebook::enter(std::function<void()> whenSettled) {
  auto& self = Run::get<MobilePreConnectToFacebook>();
  self._whenSettled = std::move(whenSettled);
  const Value& player = Settings::USER_AUTH_DATA();
  Settings::setSetting("NETWORK",
                       player.has("network") ? player["network"] : Value(SocialNetwork::SNCODE_GUEST));
  if (SocialNetwork::isGuest() || player["connected"].toText() != "1") return self.show();

  self.waitFor(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
               SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVING_FAILED, &MobilePreConnectToFacebook::show);
  SocialNetwork::getUserId(Settings::NETWORK());
}

// The box stays until it is settled: a network that never answers leaves the way of the guest.
void MobilePreConnectToFacebook::show() {
  stopWaiting();
  if (Settings::STANDALONE()) return goOnAsGuest();
  MobilePreloader::hideProgressMc();
  MobilePreloader::addShadow();
  _chooser.show({.title = text("message"),
                 .message = text("log_in_or_not"),
                 .yes = {text("log_in"), [this] { logIn(); }},
                 .no = {text("as_guest"), [this] { goOnAsGuest(); }},
                 .staysOpen = true});
}

void MobilePreConnectToFacebook::logIn() {
  stopWaiting();
  waitFor(SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
          &MobilePreConnectToFacebook::stopWaiting);
  SocialNetwork::addEventListener(SocialNetworkEvents::LOGIN_FAILED,
                                  listener([](const Event&) { MobilePopups::onConnectToFacebookError(); }));
  SocialNetwork::changeNetwork(SocialNetwork::SNCODE_FACEBOOK);
}

void MobilePreConnectToFacebook::goOnAsGuest() {
  stopWaiting();
  waitFor(SocialNetworkEvents::LOGGED_OUT, SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED,
          &MobilePreConnectToFacebook::onSettled);  // a guest has nothing to log out of
  SocialNetwork::disconnect();
}

void MobilePreConnectToFacebook::waitFor(std::string_view success, std::string_view failure,
                                         void (MobilePreConnectToFacebook::*onFailure)()) {
  SocialNetwork::addEventListener(success, listener(&MobilePreConnectToFacebook::onSettled));
  SocialNetwork::addEventListener(failure, listener(onFailure));
}

void MobilePreConnectToFacebook::stopWaiting() {
  silence();
}

void MobilePreConnectToFacebook::onSettled() {
  stopWaiting();
  if (_chooser.isOpen()) _chooser.close();
  MobilePreloader::removeShadow();
  if (const auto whenSettled = std::exchange(_whenSettled, nullptr)) whenSettled();
}

void MobilePreConnectToFacebook::chooseBalance(const Value& balances) {
  const auto message = text("which_balance") + "\n" + describe("social_balance", balances["social"]) + "\n" +
                       describe("guest_balance", balances["guest"]);
  MessageNative::showMessageYesNo(
      text("message"), message, text("social_balance"), [] { SocialNetwork::setActiveBalance("social"); },
      text("guest_balance"), [] { SocialNetwork::setActiveBalance("guest"); });
}

}  // namespace ravelo
