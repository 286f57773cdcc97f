#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Signal.h"
#include "base/Value.h"

namespace ravelo {

// What players send each other, and what it brings.
namespace UserMail {

constexpr std::string_view TYPE_GIFT = "gift", TYPE_HELP_REQUEST = "help_request",
                           TYPE_HELP_RESPONSE = "help_response", TYPE_MESSAGE = "message";
constexpr std::string_view CURRENCY_COINS = "coins", CURRENCY_CREDITS = "credits",
                           CURRENCY_BOOSTERS = "boosters", CURRENCY_POWERUPS = "powerups",
                           CURRENCY_LIFE = "life";
constexpr std::string_view FROM_GAME = "game";

}  // namespace UserMail

struct Mail {
  int id = 0;
  std::string type;      // of UserMail
  std::string from;      // the sender's identity, or "game"
  std::string currency;  // of UserMail
  int amount = 0;
  bool isRead = false;
  Value tokensValues;  // what its text names

  bool operator==(const Mail&) const = default;
};

// The mail that waits for the player (CommonVariables::UsersMessages), as the game server last told it.
class Inbox {
 public:
  const std::vector<Mail>& list() const { return _list; }
  Signal<Inbox> changed{*this};

  // The server's answer, a map by the mail's id. FwEventType::MESSAGES_UPDATED follows, changed or not.
  void replace(const Value& answer);
  // Mail that is done with leaves for good: an answer that was on its way meanwhile doesn't bring it back.
  std::vector<Mail> remove(const std::set<int>& ids);
  void markAsRead(int id);

 private:
  void tell(bool hasChanged);

  std::vector<Mail> _list;
  std::set<int> _done;
};

}  // namespace ravelo
