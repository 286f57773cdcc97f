#pragma once

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// What the server has to tell the player: gifts that a link has brought, friends who followed an invitation.
class ServerNews : public Lifetime {
 public:
  // Makes messages in the player's language, {code, ids, message}, of an account's notifications.
  static Value read(const Value& notifications);

  // Shows them one after the other. Each is taken off the list, and the server hears that it was read.
  // Nothing happens while another list is being shown.
  static void showNextNotification(Value notifications);

 private:
  void acknowledge(const Value& notification, const Value& others);

  bool _notificationsStarted = false;
};

}  // namespace ravelo
