#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Kinds of mail between players, and what it brings.
namespace UserMail {

constexpr std::string_view TYPE_GIFT = "gift", TYPE_HELP_REQUEST = "help_request",
                           TYPE_HELP_RESPONSE = "help_response", TYPE_MESSAGE = "message";
constexpr std::string_view CURRENCY_COINS = "coins", CURRENCY_BOOSTERS = "boosters",
                           CURRENCY_POWERUPS = "powerups", CURRENCY_LIFE = "life";

}  // namespace UserMail

// Gifts and requests for help between players, and the player's inbox (CommonVariables::UsersMessages).
// A callback comes only with an answer; calls that fail or are refused say nothing.
class MessageCenter : public Lifetime {
 public:
  using Receivers = std::vector<std::string>;
  using Answered = std::function<void(const Value& answer)>;

  // How a message reaches friends: by the game alone, or by the social network too.
  enum class Route : std::uint8_t { GAME, GAME_THEN_NETWORK, NETWORK_THEN_GAME };

  static constexpr int UPDATE_INTERVAL = 300000, UPDATE_INTERVAL_DEBUG = 10000;  // milliseconds

  // Fetches the inbox now and from then on.
  static void autoUpdate();
  static void updateMessages(bool needUpdateUserData = true);
  static int getCounter(std::string_view type);  // "gift": all but plain messages; "message": those
  static int getUnreadedCounter(std::string_view type);
  static int getNoAdminMessageCount();

  // Currencies are those of UserMail, and "credits". The game data may set the amount.
  static void sendGift(const Receivers& receivers, std::string_view currency, int amount = 1,
                       Answered callback = {}, Route route = Route::GAME_THEN_NETWORK,
                       const std::string& dialog = {});
  static void sendHelpRequest(const Receivers& receivers, std::string_view currency, int amount = 1,
                              Answered callback = {}, Route route = Route::GAME_THEN_NETWORK,
                              const std::string& dialog = {});
  static void sendAppRequest(const Receivers& receivers, const Value& message, const std::string& dialog = {},
                             std::function<void(const Receivers&)> onComplete = {});

  // Messages of the inbox.
  static void handleMessage(int messageId, Answered callback = {});
  static void handleMessages(const std::vector<int>& messageIds, Answered callback = {});
  static void ignoreMessage(int messageId, Answered callback = {});
  static void readMessage(int messageId, Answered callback = {});

 private:
  static void send(const Receivers& receivers, const Value& message, Answered callback,
                   std::function<void()> onComplete = {});
  static void sendByRoute(const Receivers& receivers, const Value& message, Answered callback, Route route,
                          const std::string& dialog);
  static void request(std::string_view action, Value fields, Answered onAnswer);
  static void markReceivers(const Value& message, const Value& answer);
  void onAppRequestDone(const Event& event);

  std::function<void(const Receivers&)> _onAppRequest;  // of the request under way
};

}  // namespace ravelo
