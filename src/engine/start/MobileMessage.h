#pragma once

#include <deque>

#include "base/Lifetime.h"
#include "engine/start/MessageBox.h"

namespace ravelo {

// The boxes that speak before the game's own dialogs exist. Their texts are keys of the start-up texts, shown
// in the player's language. One is open at a time; others wait for it.
//
//   MobileMessage::show({.title = "exit", .message = "are_you_sure", .yes = {"yes", exit}, .no = {"no"}});
class MobileMessage : public Lifetime {
 public:
  static void show(MessageBox::Content keys);

 private:
  void goOn();

  MessageBox _box;
  std::deque<MessageBox::Content> _waiting;
};

}  // namespace ravelo
