#include "account/server/ServerNews.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "account/server/Application.h"
#include "base/StringUtils.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/start/Message.h"

namespace ravelo {

namespace {

// Kinds of notifications. Their parameters are parts of one text: "10|2".
constexpr int FRIENDS_INVITED = 21;  // coins, friends
constexpr int LINK_BONUS = 50;       // status, time, amount, kind

std::string withUnit(double amount, std::string_view token) {
  return Locale::applyNumberSuffix(amount, Locale::T(token));
}

std::string linkBonus(std::span<const std::string_view> parameters) {
  if (parameters[0] != "0") return Locale::T("notifications_link_bonus_outdated");
  const double amount = Text::leadingInt(parameters[2]);
  const auto reward = parameters[3] == "unlimited_lives" ? Locale::TEx("wheel_reward_unlimlives", amount)
                                                         : withUnit(amount, parameters[3]);
  const int visited = Text::leadingInt(parameters[1]);
  return visited ? Locale::TEx("notifications_link_bonus_visited", StringUtils::getDateTimeString(visited),
                               reward)
                 : Locale::TEx("notifications_link_bonus_success", reward);
}

}  // namespace

Value ServerNews::read(const Value& notifications) {
  auto news = Value::list();
  std::vector<std::string> invitations;  // all friends who came make one message
  double coins = 0, friends = 0;
  for (const auto& notification : notifications.items()) {
    const auto text = notification["params"].toText();
    const auto parameters = Text::split(text, "|");
    const int code = notification["code"].toInt();
    if (code == FRIENDS_INVITED && parameters.size() >= 2) {
      invitations.push_back(notification["id"].toText());
      coins += Text::leadingInt(parameters[0]);
      friends += Text::leadingInt(parameters[1]);
    } else if (code == LINK_BONUS && parameters.size() >= 4 && parameters[3] != "pack") {
      news.push(
          Value::map({{"code", code}, {"ids", notification["id"]}, {"message", linkBonus(parameters)}}));
    }
  }
  if (friends != 0)
    news.push(Value::map(
        {{"code", FRIENDS_INVITED},
         {"ids", Text::join(invitations, ",")},
         {"message", Locale::TEx("notifications_friends_invite_bonus", friends, withUnit(coins, "coins"))}}));
  return news;
}

void ServerNews::showNextNotification(Value notifications) {
  auto& self = Run::get<ServerNews>();
  if (self._notificationsStarted || !notifications.isList() || notifications.size() == 0) return;
  self._notificationsStarted = true;
  const Value next = notifications.removeAt(0);
  Message::showMessage(next["message"].toText(), next["title"].toText(), "",
                       self.alive([&self, next, notifications] { self.acknowledge(next, notifications); }));
}

void ServerNews::acknowledge(const Value& notification, const Value& others) {
  auto& application = CommonVariables::MainApp();
  application.callLobby("notificationViewed", Value::map({{"notificationId", notification["ids"]}}),
                        alive([this, &application, others](const Value&) {
                          application.updateUserData();
                          _notificationsStarted = false;
                          showNextNotification(others);
                        }));
}

}  // namespace ravelo
