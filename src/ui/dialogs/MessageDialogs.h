#pragma once

#include "engine/start/Message.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

// What Message tells the player once the game's own pictures are there. Several messages wait for each other.

// Something to know, with one button.
class MenuMessageOkSB : public UIContainerSB {
 public:
  static constexpr bool STANDS_ALONE = false;
  explicit MenuMessageOkSB(const Message::Content& content) : MenuMessageOkSB("dialog_message_ok", content) {}

 protected:
  MenuMessageOkSB(std::string_view document, const Message::Content& content)
      : UIContainerSB(document, MODAL), _content(content) {}
  void initialize() override;

 private:
  const Message::Content _content;
};

// Something has failed.
class MenuMessageErrorSB : public MenuMessageOkSB {
 public:
  explicit MenuMessageErrorSB(const Message::Content& content)
      : MenuMessageOkSB("dialog_message_error", content) {}
};

// There is no connection; the button tries again. The texts are the document's own.
class MenuConnectionProblemSB : public UIContainerSB {
 public:
  static constexpr bool STANDS_ALONE = false;
  MenuConnectionProblemSB() : UIContainerSB("dialog_connection_problem", MODAL) {}

 private:
  void initialize() override { onClick("btn_ok", &MenuConnectionProblemSB::hide); }
};

// A question. Whoever goes back says no.
class MenuMessageYesNoSB : public UIContainerSB {
 public:
  static constexpr bool STANDS_ALONE = false;
  MenuMessageYesNoSB(const Message::Content& content, Message::Callback onYes, Message::Callback onNo);
  void onBack() override { answer(_onNo); }

 private:
  void initialize() override;
  void answer(const Message::Callback& callback);

  const Message::Content _content;
  const Message::Callback _onYes, _onNo;
};

namespace MessageDialogs {

// From now on these show what Message tells.
void install();

}  // namespace MessageDialogs

}  // namespace ravelo
