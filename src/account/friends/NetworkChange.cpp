#include "account/friends/NetworkChange.h"

#include <string>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int PATIENCE = 5000;  // milliseconds, until the network's program on the phone is ready

Value busyAction() {
  return Value::map({{"action", "CHANGE_NETWORK"}});
}

void showBusy() {
  Framework::dispatchEventWith(FwEventType::MAIN_APP_SHOW_PRELOADER, busyAction());
}

// From now on the servers know the player by another key.
void takePlayer(const Value& player) {
  if (player.size() == 0) return;
  Settings::USER_AUTH_DATA() = player;
  Settings::setSetting("NETWORK", player["network"]);
}

// The record follows at once, also before the game has begun: it is told to the server as the player's own.
void takeAccount(const Value& answer) {
  const Value& account = answer["userData"]["account"];
  if (account.isNone()) return;
  Framework::user().useLocal(false);
  CommonVariables::MainApp().updateUserFW(account);
}

void finish(std::string_view event, const Value& answer = nullptr) {
  SocialNetwork::dispatchEventWith(event, answer);
  Framework::dispatchEventWith(FwEventType::MAIN_APP_HIDE_PRELOADER, busyAction());
}

}  // namespace

void NetworkChange::changeNetwork(std::string_view to) {
  showBusy();
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
                                  listener(&NetworkChange::onUserId));
  SocialNetwork::addEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVING_FAILED,
                                  listener(&NetworkChange::changeNetworkError));
  SocialNetwork::getUserId(to);
  Run::device().timers().callAfter(PATIENCE, alive([this, network = std::string(to)] {
                                     if (!SocialNetwork::getSNProcesor(network).ready()) changeNetworkError();
                                   }));
}

void NetworkChange::stopWaitingForUserId() {
  SocialNetwork::removeEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVED,
                                     listener(&NetworkChange::onUserId));
  SocialNetwork::removeEventListener(SocialNetworkEvents::EXTERNAL_USER_ID_RECEIVING_FAILED,
                                     listener(&NetworkChange::changeNetworkError));
}

void NetworkChange::onUserId(const Event& event) {
  stopWaitingForUserId();
  auto& parameters = Settings::FLASHVARS();
  parameters.set("fb_eid", event.data["eid"].toText() + "|" + event.data["network"].toText());
  parameters.set("external_data", event.data["external_data"]);
  ask("changeNetwork",
      Value::map({{"eid", parameters["fb_eid"]},
                  {"loadUserData", true},
                  {"external_data", parameters["external_data"]}}),
      [this](const Value& answer) { changeNetworkComplete(answer); });
}

void NetworkChange::setActiveBalance(std::string_view activeBalance) {
  showBusy();
  ask("setActiveBalance",
      Value::map({{"eid", Settings::FLASHVARS()["fb_eid"]}, {"activeBalance", activeBalance}}),
      [this](const Value& answer) { changeNetworkComplete(answer); });
}

void NetworkChange::disconnect() {
  showBusy();
  if (SocialNetwork::isGuest()) return changeNetworkError();
  SocialNetwork::process(
      "disconnect", [](SNProcessor& processor) { processor.disconnect(); }, Settings::NETWORK());
  ask("disconnect", Value::map(), [this](const Value& answer) { disconnectComplete(answer); });
}

void NetworkChange::ask(std::string_view act, Value fields, std::function<void(const Value&)> onSuccess) {
  fields.set("act", act);
  fields.set("ak", Settings::USER_AUTH_DATA()["authKey"]);
  fields.set("t", Run::device().clock().unixMilliseconds());
  const auto fail = alive([this](const Value&) { changeNetworkError(); });
  HttpOptions options;
  if (Settings::OFFLINE_BEHAVIOUR()) options.tries = 1;  // the game goes on as it is
  Http::SyncRequest(Urls::SETUP_URL(), fields,
                    alive([this, onSuccess = std::move(onSuccess)](const Value& answer) {
                      if (answer["success"].isSuccess())
                        onSuccess(answer);
                      else
                        changeNetworkError();
                    }),
                    {}, fail, fail, std::move(options));
}

void NetworkChange::changeNetworkComplete(const Value& answer) {
  takePlayer(answer["userAuthData"]);
  if (answer["choose_balance"].size() > 0)
    return finish(SocialNetworkEvents::SOCIAL_NETWORK_CHOOSE_BALANCE, answer);

  SocialNetwork::Users().clear();
  SocialNetwork::FriendsIDs().clear();
  Friends::friendsLoaded() = false;
  Friends::updateFriendsLists();
  auto& user = Framework::user();
  user.clearData();
  user.isSocialNetworkConnected = true;
  if (const Value& player = answer["userAuthData"]; player.size() > 0) {
    user.setExternalID(player["idExternal"].toText());
    user.setAuthKey(player["authKey"].toText());
  }
  takeAccount(answer);
  finish(SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, answer);
}

void NetworkChange::disconnectComplete(const Value& answer) {
  takePlayer(answer["userAuthData"]);
  auto& user = Framework::user();
  user.isSocialNetworkConnected = false;
  if (answer["userAuthData"].has("authKey")) user.setAuthKey(answer["userAuthData"]["authKey"].toText());
  SocialNetwork::addUser(user.ExternalID(), user.shared_from_this());  // known by the device again
  user.clearData();
  Settings::setSetting("NETWORK", SocialNetwork::SNCODE_GUEST);
  takeAccount(answer);
  Friends::loadFriendsInfo();
  finish(SocialNetworkEvents::LOGGED_OUT);
}

void NetworkChange::changeNetworkError() {
  stopWaitingForUserId();
  finish(SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED);
}

}  // namespace ravelo
