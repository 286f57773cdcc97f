#include "engine/start/MobileMessage.h"

#include <utility>

#include "engine/core/Run.h"
#include "engine/device/MobileSetup.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

std::string translated(std::string_view key) {
  return MobileSetup::hardcodedToken(key, Settings::LANGUAGE());
}

std::string pictureOf(std::string_view message) {
  return message == "connection_problem" ? "message_plug" : "";
}

}  // namespace

void MobileMessage::showMessage(std::string_view title, std::string_view message, std::string_view textOK,
                                Callback callbackOK) {
  Run::get<MobileMessage>()._messageSimple.show(
      {.title = translated(title),
       .message = translated(message),
       .yes = {translated(textOK), std::move(callbackOK)},
       .picture = pictureOf(message),
       .staysOpen = !std::exchange(hideAfterButtonPressed(), true)});
}

void MobileMessage::showMessageYesNo(std::string_view title, std::string_view message,
                                     std::string_view textOK, Callback callbackOK, std::string_view textNO,
                                     Callback callbackNo, bool inverseButtonsColor) {
  Run::get<MobileMessage>()._messageYesNo.show({.title = translated(title),
                                                .message = translated(message),
                                                .yes = {translated(textOK), std::move(callbackOK)},
                                                .no = {translated(textNO), std::move(callbackNo)},
                                                .inverseColors = inverseButtonsColor,
                                                .staysOpen = !std::exchange(hideAfterButtonPressed(), true)});
}

bool& MobileMessage::hideAfterButtonPressed() {
  return Run::get<MobileMessage>()._hideAfterButtonPressed;
}

}  // namespace ravelo
