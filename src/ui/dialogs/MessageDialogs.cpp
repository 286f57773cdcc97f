#include "ui/dialogs/MessageDialogs.h"

#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"

namespace ravelo {

void MenuMessageOkSB::initialize() {
  setText("title|txt_title", _content.title);
  setText("txt_message", _content.message);
  if (!_content.okButtonText.empty()) setText("btn_ok", _content.okButtonText);
  onClick("btn_ok", &MenuMessageOkSB::hide);
}

MenuMessageYesNoSB::MenuMessageYesNoSB(const Message::Content& content, Message::Callback onYes,
                                       Message::Callback onNo)
    : UIContainerSB("dialog_message_yes_no", MODAL),
      _content(content),
      _onYes(std::move(onYes)),
      _onNo(std::move(onNo)) {}

void MenuMessageYesNoSB::initialize() {
  setText("title|txt_title", _content.title);
  setText("txt_message", _content.message);
  if (!_content.okButtonText.empty()) setText("btn_yes", _content.okButtonText);
  if (!_content.noButtonText.empty()) setText("btn_no", _content.noButtonText);
  onClick("btn_yes", [this] { answer(_onYes); });
  onClick("btn_no", &MenuMessageYesNoSB::onBack);
}

// The question goes first: the answer may bring the next dialog.
void MenuMessageYesNoSB::answer(const Message::Callback& callback) {
  hide();
  if (callback) callback();
}

namespace {

bool show(const Message::Content& content, const Message::Callback& onOk, const Message::Callback& onNo) {
  using enum Message::Kind;
  if (ScreenLoader::isDown() || PopupManager::isStopped()) return false;
  if (content.kind == QUESTION) {
    PopupManager::showPopup<MenuMessageYesNoSB>(content, onOk, onNo);
    return true;
  }
  const auto request = content.kind == ERROR ? PopupManager::showPopup<MenuMessageErrorSB>(content)
                       : content.kind == CONNECTION_PROBLEM
                           ? PopupManager::showPopup<MenuConnectionProblemSB>()
                           : PopupManager::showPopup<MenuMessageOkSB>(content);
  if (onOk) request.whenClosed(onOk);
  return true;
}

}  // namespace

void MessageDialogs::install() {
  Message::setDialogs(show);
}

}  // namespace ravelo
