#pragma once

#include <deque>

#include "engine/start/MessageBox.h"

namespace ravelo {

// The boxes that speak before the game's own dialogs exist, and whenever those can't. One is open at a time;
// others wait for it.
//
//   MobileMessage::show({.title = "exit", .message = "are_you_sure", .yes = {"yes", exit}, .no = {"no"}});
class MobileMessage {
 public:
  static void show(MessageBox::Content keys);          // of the start-up texts, in the player's language
  static void showTexts(MessageBox::Content content);  // as they come

 private:
  void goOn();

  MessageBox _box;
  std::deque<MessageBox::Content> _waiting;
};

}  // namespace ravelo
