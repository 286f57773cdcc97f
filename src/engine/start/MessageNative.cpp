#include "engine/start/MessageNative.h"

#include <algorithm>
#include <utility>

#include "engine/core/Run.h"
#include "engine/device/MobileSetup.h"
#include "engine/events/NextFrameEvent.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

constexpr double SHADE = 0.5;

std::string textOr(std::string_view text, std::string_view key) {
  return text.empty() ? MobileSetup::hardcodedToken(key, Settings::LANGUAGE()) : std::string(text);
}

}  // namespace

void MessageNative::showMessage(std::string_view title, std::string_view message, std::string_view textOK,
                                Callback callbackOK, std::string_view picture) {
  show({.title = std::string(title),
        .message = std::string(message),
        .yes = {textOr(textOK, "OK"), std::move(callbackOK)},
        .picture = std::string(picture)});
}

void MessageNative::showMessageYesNo(std::string_view title, std::string_view message,
                                     std::string_view textOK, Callback callbackOK, std::string_view textNO,
                                     Callback callbackNo) {
  show({.title = std::string(title),
        .message = std::string(message),
        .yes = {textOr(textOK, "YES"), std::move(callbackOK)},
        .no = {textOr(textNO, "NO"), std::move(callbackNo)}});
}

void MessageNative::show(MessageBox::Content content) {
  auto& alerts = Run::get<MessageNative>()._alerts;
  // An answered alert may still be in the middle of its answer, which has led here.
  const auto answered =
      std::stable_partition(alerts.begin(), alerts.end(), [](const auto& box) { return box->isOpen(); });
  NextFrameEvent([old = std::vector(answered, alerts.end())] {});
  alerts.erase(answered, alerts.end());

  content.shade = SHADE;
  alerts.push_back(std::make_shared<MessageBox>());
  alerts.back()->show(std::move(content));
}

}  // namespace ravelo
