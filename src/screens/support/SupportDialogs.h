#pragma once

#include <memory>
#include <string>
#include <utility>

#include "base/Value.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

class SBButton;
class TextInput;

// What the player writes to those who make the game. It is still there when the dialog comes back from behind
// a message.
struct SupportLetter {
  std::string message, email;
  enum class State { WRITTEN, SENDING, SENT } state = State::WRITTEN;
};

// The paper and the key to send it. What the makers need to know of the device, the account and the last
// games goes with the letter.
//
//   PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>());
class MenuSupportSB : public UIContainerSB {
 public:
  explicit MenuSupportSB(std::shared_ptr<SupportLetter> letter)
      : UIContainerSB("dialog_support", MODAL), _letter(std::move(letter)) {}

  // The whole report. The player's key stands in "ak" alone.
  static Value report(std::string_view message, std::string_view email);

 private:
  void initialize() override;
  void onWritten();
  void send();
  void update();

  const std::shared_ptr<SupportLetter> _letter;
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
