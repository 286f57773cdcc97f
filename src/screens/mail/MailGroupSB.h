#pragma once

#include <string>

#include "account/mail/MailGroup.h"
#include "ui/layout/SBButton.h"
#include "ui/layout/UISpriteSB.h"

namespace ravelo {

// A row of the mail: who sends or asks for what, and the button that answers all of them at once.
class MailGroupSB : public UISpriteSB {
 public:
  explicit MailGroupSB(MailGroup group);
  const MailGroup& group() const { return _group; }

 private:
  void showSenders();
  void showText();
  void accept();
  void sendHelp();

  const MailGroup _group;
  SBButton _acceptButton, _sendButton;
};

}  // namespace ravelo
