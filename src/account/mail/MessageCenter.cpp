#include "account/mail/MessageCenter.h"

#include <algorithm>
#include <utility>

#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/friends/SocialNetworkEvents.h"
#include "account/friends/ViralManager.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/JsonUtil.h"
#include "base/ObjectUtils.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/start/Message.h"
#include "engine/transport/Http.h"
#include "engine/transport/HttpChecker.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

MessageCenter& self() {
  return Run::get<MessageCenter>();
}

int countInbox(std::string_view type, bool unreadOnly) {
  const bool wantsMessages = type != UserMail::TYPE_GIFT;
  return static_cast<int>(
      std::ranges::count_if(CommonVariables::UsersMessages().list(), [&](const Mail& mail) {
        return (mail.type == UserMail::TYPE_MESSAGE) == wantsMessages && !(unreadOnly && mail.isRead);
      }));
}

}  // namespace

// One that goes out to friends. The game data may say how much friends give each other of a currency.
struct MessageCenter::Letter {
  std::string code, currency;
  Value amount;

  Letter(std::string_view type, std::string_view what, int wanted)
      : code(type), currency(what == UserMail::CURRENCY_POWERUPS ? UserMail::CURRENCY_BOOSTERS : what) {
    const auto* section = type == UserMail::TYPE_GIFT ? "gift" : "help";
    const Value& fixed = CommonVariables::GiftDescriptions()[section][currency];
    amount = fixed.isNone() ? Value(wanted) : fixed;
  }
  Value values() const { return Value::map({{"amount", amount}, {"currency", currency}}); }
  std::string toText() const {
    return JsonUtil::stringify(
        Value::map({{"code", code}, {"actions", values()}, {"tokensValues", values()}}));
  }
};

void MessageCenter::request(std::string_view action, Value fields, Answered onAnswer, Answered onFailure) {
  fields.set("action", action);
  fields.set("authKey", Framework::user().AuthKey());
  Http::Request(
      Urls::MESSAGES_URL(), fields,
      [onAnswer = std::move(onAnswer), onFailure](const Value& answer) {
        if (answer.isSuccess() && !Http::isRefusal(answer)) return onAnswer(answer);
        if (onFailure) onFailure(answer);
      },
      {}, onFailure, onFailure);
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
    CommonVariables::UsersMessages().replace(answer);
    if (needUpdateUserData) CommonVariables::MainApp().updateUserData();
  });
}

int MessageCenter::getCounter(std::string_view type) {
  return countInbox(type, false);
}
int MessageCenter::getUnreadedCounter(std::string_view type) {
  return countInbox(type, true);
}
int MessageCenter::getNoAdminMessageCount() {
  return static_cast<int>(
      std::ranges::count_if(CommonVariables::UsersMessages().list(),
                            [](const Mail& mail) { return mail.from != UserMail::FROM_GAME; }));
}

void MessageCenter::handleMessage(int messageId, Handled callback) {
  handle("handle_message", "message_id", {messageId}, std::move(callback));
}

void MessageCenter::handleMessages(const std::vector<int>& messageIds, Handled callback) {
  handle("handle_messages", "message_ids", messageIds, std::move(callback));
}

void MessageCenter::handle(std::string_view action, const char* field, const std::vector<int>& messageIds,
                           Handled callback) {
  auto ids = Value::list();
  for (const int id : messageIds)
    ids.push(id);
  request(
      action, Value::map({{field, ids.toText()}}),
      [callback, count = messageIds.size()](const Value& answer) {
        std::set<int> handled;
        for (const auto& [id, isHandled] : answer.entries())
          if (isHandled == Value(true)) handled.insert(Text::leadingInt(id));
        const auto mails = CommonVariables::UsersMessages().remove(handled);
        if (callback) callback(mails);
        CommonVariables::MainApp().updateUserData();
        // What is left may have been opened before, here or on another device.
        if (handled.size() < count) updateMessages(false);
      },
      [callback](const Value&) {
        if (callback) callback({});
        // Only the answer may have got lost. If the server can't be reached, this call tells the player.
        CommonVariables::MainApp().updateUserData();
      });
}

void MessageCenter::ignoreMessage(int messageId, Handled callback) {
  request("ignore_message", Value::map({{"message_id", messageId}}),
          [messageId, callback = std::move(callback)](const Value&) {
            const auto mails = CommonVariables::UsersMessages().remove({messageId});
            if (callback) callback(mails);
          });
}

void MessageCenter::readMessage(int messageId, Answered callback) {
  request("read_message", Value::map({{"message_id", messageId}}),
          [messageId, callback = std::move(callback)](const Value& answer) {
            CommonVariables::UsersMessages().markAsRead(messageId);
            if (callback) callback(answer);
          });
}

// To friends

void MessageCenter::sendGift(const Receivers& receivers, std::string_view currency, int amount, Sent callback,
                             Route route) {
  sendByRoute(receivers, {UserMail::TYPE_GIFT, currency, amount}, std::move(callback), route);
}

void MessageCenter::sendHelpRequest(const Receivers& receivers, std::string_view currency, int amount,
                                    Sent callback, Route route) {
  sendByRoute(receivers, {UserMail::TYPE_HELP_REQUEST, currency, amount}, std::move(callback), route);
}

void MessageCenter::sendByRoute(const Receivers& receivers, const Letter& message, Sent callback,
                                Route route) {
  switch (route) {
    case Route::GAME:
      return send(receivers, message, std::move(callback));
    case Route::GAME_THEN_NETWORK:
      return send(receivers, message, [=](const Receivers& reached) {
        if (callback) callback(reached);
        sendAppRequest(receivers, message.code, message.currency);
      });
    case Route::NETWORK_THEN_GAME:
      return sendAppRequest(receivers, message.code, message.currency,
                            [=](const Receivers& reached) { send(reached, message, callback); });
  }
}

void MessageCenter::send(const Receivers& receivers, const Letter& message, Sent callback) {
  request(
      "send_message", Value::map({{"to", Text::join(receivers, ",")}, {"message", message.toText()}}),
      [code = message.code, callback = std::move(callback)](const Value& answer) {
        Receivers reached;
        for (const auto& [id, wasReached] : answer.entries())
          if (wasReached == Value(true)) reached.emplace_back(id);
        markReceivers(code, reached);
        CommonVariables::MainApp().updateUserData();
        if (callback) callback(reached);
      },
      [](const Value&) { Message::showError("REQUEST_ERROR_DESCRIPTION"); });
}

// Friends who got a gift or a request are not offered for another.
void MessageCenter::markReceivers(std::string_view code, const Receivers& reached) {
  const auto descriptions = ObjectUtils::getValues(CommonVariables::Messages());
  const auto description =
      std::ranges::find(descriptions, code, [](const Value& known) { return known["code"].text(); });
  if (description == descriptions.end()) return;
  const auto type = (*description)["type"].toText();
  const bool isGift = type == UserMail::TYPE_GIFT || type == "gift_collection_item";
  const bool isRequest = type == UserMail::TYPE_HELP_REQUEST || type == "help_request_collection_item";
  if (!isGift && !isRequest) return;

  for (const auto& receiver : reached)
    if (const auto user = SocialNetwork::getUser(receiver)) (isGift ? user->Gift : user->HelpRequest) = 0;
  Friends::updateFriendsLists();
}

void MessageCenter::sendAppRequest(const Receivers& receivers, std::string_view type,
                                   std::string_view currency, Sent callback) {
  if (!callback && SocialNetwork::isGuest()) return;  // a courtesy, and he has nobody there
  auto& center = self();
  center._onAppRequest = std::move(callback);
  for (const auto event : {SocialNetworkEvents::APP_REQUESTS_SUCCESS, SocialNetworkEvents::APP_REQUESTS_FAIL})
    SocialNetwork::addEventListener(event, center.listener(&MessageCenter::onAppRequestDone));
  const Letter message(type, currency, 1);
  ViralManager::appRequest(receivers, message.code + '_' + message.currency);
}

void MessageCenter::onAppRequestDone(const Event& event) {
  for (const auto type : {SocialNetworkEvents::APP_REQUESTS_SUCCESS, SocialNetworkEvents::APP_REQUESTS_FAIL})
    SocialNetwork::removeEventListener(type, listener(&MessageCenter::onAppRequestDone));
  const auto callback = std::exchange(_onAppRequest, {});
  if (!callback || event.type != SocialNetworkEvents::APP_REQUESTS_SUCCESS) return;
  Receivers reached;
  for (const Value& id : event.data["uids"].items())
    reached.push_back(id.toText());
  callback(reached);
}

}  // namespace ravelo
