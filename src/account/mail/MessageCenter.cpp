#include "account/mail/MessageCenter.h"

#include <algorithm>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "account/server/ScreenHooks.h"
#include "base/JsonUtil.h"
#include "base/ObjectUtils.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

MessageCenter& self() {
  return Run::get<MessageCenter>();
}

// Takes the id over from one list of a pair to the other.
void move(const std::string& id, Friends::Ids& from, Friends::Ids& to) {
  if (std::find(to.begin(), to.end(), id) != to.end()) return;
  to.push_back(id);
  std::erase(from, id);
}

// The game data may say how much friends give each other of a currency.
Value makeMessage(std::string_view code, std::string_view section, std::string_view currency, int amount) {
  if (currency == UserMail::CURRENCY_POWERUPS) currency = UserMail::CURRENCY_BOOSTERS;
  const Value& fixedAmount = CommonVariables::GiftDescriptions()[section][currency];
  const auto content = [&] {
    return Value::map(
        {{"amount", fixedAmount.toFlag() ? fixedAmount : Value(amount)}, {"currency", currency}});
  };
  return Value::map({{"code", code}, {"actions", content()}, {"tokensValues", content()}});
}

int countInbox(std::string_view type, bool unreadOnly) {
  int messages = 0, others = 0;
  for (const Value& message : ObjectUtils::getValues(CommonVariables::UsersMessages())) {
    if (unreadOnly && message["readed"].looselyEquals(1)) continue;
    ++(message["type"].text() == UserMail::TYPE_MESSAGE ? messages : others);
  }
  return type == UserMail::TYPE_GIFT ? others : messages;
}

}  // namespace

void MessageCenter::request(std::string_view action, Value fields, Answered onAnswer) {
  fields.set("action", action);
  fields.set("authKey", Framework::user().AuthKey());
  Http::Request(Urls::MESSAGES_URL(), fields, [onAnswer = std::move(onAnswer)](const Value& answer) {
    if (answer.isSuccess() && !Http::isRefusal(answer)) onAnswer(answer);
  });
}

// The inbox

void MessageCenter::autoUpdate() {
  const bool isForPlayers = Settings::MODE() == "PRODUCTION";
  Run::device().timers().callAfter(isForPlayers ? UPDATE_INTERVAL : UPDATE_INTERVAL_DEBUG,
                                   self().alive([] { autoUpdate(); }));
  updateMessages(false);
}

void MessageCenter::updateMessages(bool needUpdateUserData) {
  if (!HttpChecker::connectionAvailable()) return;
  request("get_messages", Value::map(), [needUpdateUserData](const Value& answer) {
    if (!answer.isMap() && !answer.isList()) return;
    CommonVariables::UsersMessages() = answer;
    if (needUpdateUserData) CommonVariables::MainApp().updateUserData();
    Framework::dispatchEventWith(FwEventType::MESSAGES_UPDATED);
  });
}

int MessageCenter::getCounter(std::string_view type) {
  return countInbox(type, false);
}
int MessageCenter::getUnreadedCounter(std::string_view type) {
  return countInbox(type, true);
}
int MessageCenter::getNoAdminMessageCount() {
  const auto messages = ObjectUtils::getValues(CommonVariables::UsersMessages());
  return static_cast<int>(
      std::ranges::count_if(messages, [](const Value& message) { return message["from"].text() != "game"; }));
}

void MessageCenter::handleMessage(int messageId, Answered callback) {
  request("handle_message", Value::map({{"message_id", messageId}}),
          [callback = std::move(callback)](const Value& answer) {
            if (callback) callback(answer);
            CommonVariables::MainApp().updateUserData();
          });
}

void MessageCenter::handleMessages(const std::vector<int>& messageIds, Answered callback) {
  auto ids = Value::list();
  for (const int id : messageIds)
    ids.push(id);
  request("handle_messages", Value::map({{"message_ids", ids.toText()}}),
          [callback = std::move(callback)](const Value& answer) {
            if (callback) callback(answer);
            CommonVariables::MainApp().updateUserData();
          });
}

void MessageCenter::ignoreMessage(int messageId, Answered callback) {
  request(
      "ignore_message", Value::map({{"message_id", messageId}}),
      callback ? std::move(callback) : [](const Value&) {});
}

void MessageCenter::readMessage(int messageId, Answered callback) {
  request("read_message", Value::map({{"message_id", messageId}}),
          [messageId, callback = std::move(callback)](const Value& answer) {
            Value message = CommonVariables::UsersMessages()[std::to_string(messageId)];
            if (message.isMap()) message.set("readed", 1);
            if (callback) callback(answer);
          });
}

// To friends

void MessageCenter::sendGift(const Receivers& receivers, std::string_view currency, int amount,
                             Answered callback, Route route, const std::string& dialog) {
  sendByRoute(receivers, makeMessage(UserMail::TYPE_GIFT, "gift", currency, amount), std::move(callback),
              route, dialog);
}

void MessageCenter::sendHelpRequest(const Receivers& receivers, std::string_view currency, int amount,
                                    Answered callback, Route route, const std::string& dialog) {
  sendByRoute(receivers, makeMessage(UserMail::TYPE_HELP_REQUEST, "help", currency, amount),
              std::move(callback), route, dialog);
}

void MessageCenter::sendByRoute(const Receivers& receivers, const Value& message, Answered callback,
                                Route route, const std::string& dialog) {
  switch (route) {
    case Route::GAME:
      return send(receivers, message, std::move(callback));
    case Route::GAME_THEN_NETWORK:
      return send(receivers, message, std::move(callback),
                  [=] { sendAppRequest(receivers, message, dialog); });
    case Route::NETWORK_THEN_GAME:
      return sendAppRequest(receivers, message, dialog, [message, callback](const Receivers& reached) {
        send(reached, message, callback);
      });
  }
}

void MessageCenter::send(const Receivers& receivers, const Value& message, Answered callback,
                         std::function<void()> onComplete) {
  request("send_message",
          Value::map({{"to", Text::join(receivers, ",")}, {"message", JsonUtil::stringify(message)}}),
          [message, callback = std::move(callback), onComplete = std::move(onComplete)](const Value& answer) {
            markReceivers(message, answer);
            CommonVariables::MainApp().updateUserData();
            if (callback) callback(answer);
            if (onComplete) onComplete();
          });
}

// Friends who got a gift or a request are not offered for another.
void MessageCenter::markReceivers(const Value& message, const Value& answer) {
  const auto descriptions = ObjectUtils::getValues(CommonVariables::Messages());
  const auto description = std::ranges::find(descriptions, message["code"].toText(),
                                             [](const Value& known) { return known["code"].toText(); });
  if (description == descriptions.end()) return;
  const auto type = (*description)["type"].toText();
  const bool isGift = type == UserMail::TYPE_GIFT || type == "gift_collection_item";
  const bool isRequest = type == UserMail::TYPE_HELP_REQUEST || type == "help_request_collection_item";
  if (!isGift && !isRequest) return;

  for (const auto& [id, wasReached] : answer.entries()) {
    if (!(wasReached == Value(true))) continue;
    if (const auto user = SocialNetwork::getUser(id)) (isGift ? user->Gift : user->HelpRequest) = 0;
    if (isGift)
      move(id, Friends::notGiftedFriends(), Friends::giftedFriends());
    else
      move(id, Friends::notHelpRequestedFriends(), Friends::helpRequestedFriends());
  }
}

void MessageCenter::sendAppRequest(const Receivers& receivers, const Value& message,
                                   const std::string& dialog,
                                   std::function<void(const Receivers&)> onComplete) {
  auto& center = self();
  center._onAppRequest = std::move(onComplete);
  for (const auto event : {SocialNetworkEvents::APP_REQUESTS_SUCCESS, SocialNetworkEvents::APP_REQUESTS_FAIL})
    SocialNetwork::addEventListener(event, center.listener(&MessageCenter::onAppRequestDone));
  ScreenHooks::get().appRequest(SocialNetwork::prepareUsersIds(receivers),
                                message["code"].toText() + "_" + message["actions"]["currency"].toText(),
                                dialog);
}

void MessageCenter::onAppRequestDone(const Event& event) {
  for (const auto type : {SocialNetworkEvents::APP_REQUESTS_SUCCESS, SocialNetworkEvents::APP_REQUESTS_FAIL})
    SocialNetwork::removeEventListener(type, listener(&MessageCenter::onAppRequestDone));
  const auto onComplete = std::exchange(_onAppRequest, {});
  if (!onComplete || event.type != SocialNetworkEvents::APP_REQUESTS_SUCCESS) return;
  Receivers reached;
  const Value& uids = event.data["uids"];
  for (const Value& id : uids.items())
    reached.push_back(id.toText());
  onComplete(reached);
}

}  // namespace ravelo
