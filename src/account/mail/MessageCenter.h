#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "account/mail/Inbox.h"
#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// Gifts and requests for help between players, on their way to the game server and back. What waits for this
// player stands in his Inbox. A callback comes only if the call has worked, unless it says otherwise. The
// player is told if the game server hasn't taken a gift or a request.
class MessageCenter : public Lifetime {
 public:
  using Receivers = std::vector<std::string>;
  using Answered = std::function<void(const Value& answer)>;
  using Sent = std::function<void(const Receivers& reached)>;
  using Handled = std::function<void(const std::vector<Mail>& mails)>;

  // How a message reaches friends: by the game alone, or by the social network too.
  enum class Route : std::uint8_t { GAME, GAME_THEN_NETWORK, NETWORK_THEN_GAME };

  static constexpr int UPDATE_INTERVAL = 300000, UPDATE_INTERVAL_DEBUG = 10000;  // milliseconds

  // Fetches the inbox now and from then on.
  static void autoUpdate();
  static void updateMessages(bool needUpdateUserData = true);
  static int getCounter(std::string_view type);  // "gift": all but plain messages; "message": those
  static int getUnreadedCounter(std::string_view type);
  static int getNoAdminMessageCount();

  // Currencies are those of UserMail. The game data may set the amount.
  static void sendGift(const Receivers& receivers, std::string_view currency, int amount = 1,
                       Sent callback = {}, Route route = Route::GAME_THEN_NETWORK);
  static void sendHelpRequest(const Receivers& receivers, std::string_view currency, int amount = 1,
                              Sent callback = {}, Route route = Route::GAME_THEN_NETWORK);
  // Over the social network alone.
  static void sendAppRequest(const Receivers& receivers, std::string_view type, std::string_view currency,
                             Sent callback = {});

  // Opens mail: gifts are paid out, and who asked for help gets it. What was opened has left the inbox. The
  // callback comes in any case, with no mail if the call has failed.
  static void handleMessage(int messageId, Handled callback = {});
  static void handleMessages(const std::vector<int>& messageIds, Handled callback = {});

  static void ignoreMessage(int messageId, Handled callback = {});
  static void readMessage(int messageId, Answered callback = {});

 private:
  struct Letter;

  static void sendByRoute(const Receivers& receivers, const Letter& message, Sent callback, Route route);
  static void send(const Receivers& receivers, const Letter& message, Sent callback);
  static void request(std::string_view action, Value fields, Answered onAnswer, Answered onFailure = {});
  static void handle(std::string_view action, const char* field, const std::vector<int>& messageIds,
                     Handled callback);
  static void markReceivers(std::string_view code, const Receivers& reached);
  void onAppRequestDone(const Event& event);

  Sent _onAppRequest;  // of the request under way
};

}  // namespace ravelo
