#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "account/mail/Inbox.h"

namespace ravelo {

// Mail of one kind that brings the same, from up to five friends: the player answers it with one touch.
struct MailGroup {
  enum class Kind : std::uint8_t { GIFT, HELP };
  static constexpr std::size_t MOST = 5;

  Kind kind = Kind::GIFT;
  std::vector<Mail> mails;  // never empty

  int amount() const;                        // of all together
  std::vector<std::string> senders() const;  // each once, in the order of their mail

  // Gifts first, and of each kind the largest groups first. Mail that brings nothing we know is left out.
  static std::vector<MailGroup> of(const std::vector<Mail>& inbox);

  // Takes as many gifts as there is room for lives, and thanks their senders with a gift of the same kind.
  // False if there is no room: then nothing happens. Done is also when the server can't be reached.
  bool accept(std::function<void()> whenDone = {}) const;
  // Sends what was asked for.
  void sendHelp(std::function<void()> whenDone = {}) const;

  bool operator==(const MailGroup&) const = default;
};

}  // namespace ravelo
