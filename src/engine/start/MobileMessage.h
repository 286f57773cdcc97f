#pragma once

#include <functional>
#include <string_view>

#include "engine/start/MessageBox.h"

namespace ravelo {

// The two boxes that speak before the game's own dialogs exist. Their texts are keys of the start-up texts,
// shown in the player's language.
class MobileMessage {
 public:
  using Callback = std::function<void()>;

  static void showMessage(std::string_view title, std::string_view message, std::string_view textOK,
                          Callback callbackOK = {});
  static void showMessageYesNo(std::string_view title, std::string_view message, std::string_view textOK,
                               Callback callbackOK, std::string_view textNO, Callback callbackNo = {},
                               bool inverseButtonsColor = false);

  // Set to false before showing a box that must stay open; true again for the box after it.
  static bool& hideAfterButtonPressed();

 private:
  MessageBox _messageSimple, _messageYesNo;
  bool _hideAfterButtonPressed = true;
};

}  // namespace ravelo
