#include "engine/start/Message.h"

#include <string>
#include <utility>

#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/start/MessageNative.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

// Most callers name a token. Others have a text that is finished already: "Level 5".
std::string finished(std::string_view text) {
  return Locale::has(text) ? Locale::T(text) : std::string(text);
}

Message::Content contentOf(Message::Kind kind, std::string_view message, std::string_view title,
                           std::string_view textOK) {
  return {kind, finished(title), finished(message), finished(textOK), {}};
}

std::string_view pictureOf(Message::Kind kind) {
  if (kind == Message::Kind::CONNECTION_PROBLEM) return "message_plug";
  return kind == Message::Kind::ERROR ? "message_cloud" : "";
}

}  // namespace

void Message::showMessage(std::string_view message, std::string_view title, std::string_view textOK,
                          Callback callback) {
  show(contentOf(Kind::MESSAGE, message, title, textOK), std::move(callback));
}

void Message::showError(std::string_view message, std::string_view title, std::string_view textOK,
                        Callback callback) {
  show(contentOf(Kind::ERROR, message, title, textOK), std::move(callback));
}

void Message::showConnectionProblem(Callback callback, std::string_view message, std::string_view title,
                                    std::string_view textOK) {
  show(contentOf(Kind::CONNECTION_PROBLEM, message, title, textOK), std::move(callback));
}

void Message::showMessageYesNo(std::string_view message, std::string_view title, std::string_view txtBtnYes,
                               std::string_view txtBtnNo, Callback yesFunction, Callback noFunction) {
  auto content = contentOf(Kind::QUESTION, message, title, txtBtnYes);
  content.noButtonText = finished(txtBtnNo);
  show(std::move(content), std::move(yesFunction), std::move(noFunction));
}

void Message::setDialogs(Dialogs dialogs) {
  Run::get<Message>()._dialogs = std::move(dialogs);
}

void Message::show(const Content& content, Callback onOk, Callback onNo) {
  const auto& dialogs = Run::get<Message>()._dialogs;
  if (dialogs && Run::device().isGameLayerRunning() && dialogs(content, onOk, onNo)) return;

  if (content.kind == Kind::QUESTION)
    MessageNative::showMessageYesNo(content.title, content.message, content.okButtonText, std::move(onOk),
                                    content.noButtonText, std::move(onNo));
  else
    MessageNative::showMessage(content.title, content.message, content.okButtonText, std::move(onOk),
                               pictureOf(content.kind));
}

}  // namespace ravelo
