#pragma once

#include <functional>
#include <string_view>

namespace ravelo {

// Alerts that work at any time, whatever else is on the screen. Texts are shown as they come, already in
// the player's language.
class MessageNative {
 public:
  using Callback = std::function<void()>;

  static constexpr bool isSupport() { return true; }
  static void showMessage(std::string_view title, std::string_view message, std::string_view textOK = "",
                          Callback callbackOK = {}, std::string_view picture = {});
  static void showMessageYesNo(std::string_view title, std::string_view message, std::string_view textOK = "",
                               Callback callbackOK = {}, std::string_view textNO = "",
                               Callback callbackNo = {});
};

}  // namespace ravelo
