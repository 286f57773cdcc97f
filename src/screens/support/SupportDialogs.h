#pragma once

#include "base/Value.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class SBButton;
class TextInput;

// A letter to those who make the game. What they need to know of the device, the account and the last games
// goes with it.
//
//   PopupManager::showPopup<MenuSupportSB>();
class MenuSupportSB : public UIContainerSB {
 public:
  MenuSupportSB() : UIContainerSB("dialog_support") {}

  // The whole report. The player's key stands in "ak" alone.
  static Value report(std::string_view message, std::string_view email);

 private:
  void initialize() override;
  void onMessageChanged();
  void send();
  void lock(bool isSending);

  std::shared_ptr<TextInput> _message, _email;
  SBButton* _send = nullptr;
};

// What the game stores. The makers' two documents open in the browser.
class MenuGDPRSB : public UIContainerSB {
 public:
  MenuGDPRSB() : UIContainerSB("dialog_gdpr", MODAL) {}

 private:
  void initialize() override;
};

}  // namespace ravelo
