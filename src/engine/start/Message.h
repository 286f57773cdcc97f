#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace ravelo {

// Tells the player something: a word, an error, a question, or that there is no connection. Texts are
// tokens, or finished.
//
//   Message::showError("server_error_message");
//
// The game's own dialogs show it once they exist; until then, and whenever they can't, a plain box does. So
// a message is always seen, and its callback always comes: once, when the message has gone.
class Message {
 public:
  using Callback = std::function<void()>;

  static void showMessage(std::string_view message, std::string_view title = "MESSAGE",
                          std::string_view textOK = "OK", Callback callback = {});
  static void showError(std::string_view message, std::string_view title = "ERROR",
                        std::string_view textOK = "OK", Callback callback = {});
  // The button tries again whatever has failed.
  static void showConnectionProblem(Callback callback,
                                    std::string_view message = "DONT_CONNECT_TO_FACEBOOK_DESCRIPTION",
                                    std::string_view title = "DONT_CONNECT_TO_FACEBOOK_TITLE",
                                    std::string_view textOK = "BUTTON_TRY_AGAIN");
  static void showMessageYesNo(std::string_view message, std::string_view title = "MESSAGE",
                               std::string_view txtBtnYes = "YES", std::string_view txtBtnNo = "NO",
                               Callback yesFunction = {}, Callback noFunction = {});

  // The game's dialogs. Texts are translated; a button without a text keeps its own.
  enum class Kind : std::uint8_t { MESSAGE, ERROR, CONNECTION_PROBLEM, QUESTION };
  struct Content {
    Kind kind;
    std::string title, message, okButtonText, noButtonText;
  };
  // Shows a message in a dialog; false if that can't be now. `onOk` follows once the dialog has gone, in
  // whatever way; of a question, each function belongs to its button.
  using Dialogs = std::function<bool(const Content& content, const Callback& onOk, const Callback& onNo)>;
  static void setDialogs(Dialogs dialogs);

 private:
  static void show(const Content& content, Callback onOk, Callback onNo = {});

  Dialogs _dialogs;
};

}  // namespace ravelo
