#include "account/friends/NetworkChange.h"

#include <string>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "account/player/Login.h"
#include "account/server/Application.h"
#include "account/server/WaitingCalls.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/level/LocationList.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/storage/DeviceSettingsManager.h"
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

// What an account only adds to, or need not mention.
void forgetGame(FwUser& user) {
  user.items().list.clear();
  user.LifeTime = 0;
  user.setLastLevel(0);
  user.lastLevelwasWon = false;
  user.anotherWorld = false;
  user.UserLevels.parse({});
  user.PromosHistory = Value::map();
  user.last_share = "";
}

// Another one plays from now on, and nothing of the last one stays. The record follows at once, also before
// the game has begun: it is told to the server as the player's own.
void takePlayer(const Value& player, const Value& answer) {
  DeviceSettingsManager::copyNextUserVO();  // the last copy is of another game
  SocialNetwork::Users().clear();
  SocialNetwork::FriendsIDs().clear();
  Friends::forget();
  auto& user = Framework::user();
  user.clearData();
  forgetGame(user);
  Login::confirm(player);
  SocialNetwork::addUser(user.ExternalID(), user.shared_from_this());
  if (answer["userData"]["account"].isNone()) return;
  user.useLocal(false);
  CommonVariables::MainApp().applyAccount(answer["userData"]);
  user.FirstPlay = user.Level() == 1;
  user.currentWorld = LocationList::getInstance().getWorld(user.Level());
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
                                     if (SocialNetwork::giveUpUserId(network)) changeNetworkError();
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
  const auto fields = Value::map({{"eid", parameters["fb_eid"]},
                                  {"loadUserData", true},
                                  {"external_data", parameters["external_data"]}});
  // The server may ask which game is his, and is to know all of this one.
  WaitingCalls::tell(alive([this, fields] {
    if (WaitingCalls::has(Framework::user().ExternalID())) return refuse();
    ask("changeNetwork", fields, [this](const Value& answer) { changeNetworkComplete(answer); });
  }));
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
  Http::SyncRequest(Urls::SETUP_URL(), fields,
                    alive([this, onSuccess = std::move(onSuccess)](const Value& answer) {
                      answer["success"].isSuccess() ? onSuccess(answer) : refuse();
                    }),
                    {}, fail, fail);
}

void NetworkChange::changeNetworkComplete(const Value& answer) {
  const Value& player = answer["userAuthData"];
  if (answer["choose_balance"].size() > 0) {
    if (player.size() > 0) Login::confirm(player);  // the choice goes out under this key
    return finish(SocialNetworkEvents::SOCIAL_NETWORK_CHOOSE_BALANCE, answer);
  }
  takePlayer(player.size() > 0 ? player : Settings::USER_AUTH_DATA(), answer);
  finish(SocialNetworkEvents::SOCIAL_NETWORK_CHANGED, answer);
}

// A server may leave it to the device who its guest is.
void NetworkChange::disconnectComplete(const Value& answer) {
  const Value& player = answer["userAuthData"];
  takePlayer(player.size() > 0 ? player : Value::map({{"authKey", Settings::USER_AUTH_DATA()["authKey"]}}),
             answer);
  Friends::loadFriendsInfo();
  finish(SocialNetworkEvents::LOGGED_OUT);
}

void NetworkChange::refuse() {
  changeNetworkError();
  SocialNetwork::dispatchEventWith(SocialNetworkEvents::LOGIN_FAILED);
}

void NetworkChange::changeNetworkError() {
  stopWaitingForUserId();
  finish(SocialNetworkEvents::SOCIAL_NETWORK_NOT_CHANGED);
}

}  // namespace ravelo
