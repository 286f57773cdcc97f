#include "engine/start/MessageNative.h"

#include <string>
#include <utility>

#include "engine/device/MobileSetup.h"
#include "engine/settings/Settings.h"
#include "engine/start/MobileMessage.h"

namespace ravelo {

namespace {

constexpr double SHADE = 0.5;

std::string textOr(std::string_view text, std::string_view key) {
  return text.empty() ? MobileSetup::hardcodedToken(key, Settings::LANGUAGE()) : std::string(text);
}

}  // namespace

void MessageNative::showMessage(std::string_view title, std::string_view message, std::string_view textOK,
                                Callback callbackOK, std::string_view picture) {
  MobileMessage::showTexts({.title = std::string(title),
                            .message = std::string(message),
                            .yes = {textOr(textOK, "OK"), std::move(callbackOK)},
                            .picture = std::string(picture),
                            .shade = SHADE});
}

void MessageNative::showMessageYesNo(std::string_view title, std::string_view message,
                                     std::string_view textOK, Callback callbackOK, std::string_view textNO,
                                     Callback callbackNo) {
  MobileMessage::showTexts({.title = std::string(title),
                            .message = std::string(message),
                            .yes = {textOr(textOK, "YES"), std::move(callbackOK)},
                            .no = {textOr(textNO, "NO"), std::move(callbackNo)},
                            .shade = SHADE});
}

}  // namespace ravelo
