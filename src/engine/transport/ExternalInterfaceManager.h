#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "base/Lifetime.h"
#include "base/Value.h"

namespace ravelo {

// The game's host: the page around it on the web, the device for an application. Whoever calls it needs not
// know which of the two answers.
//
//   ExternalInterfaceManager::call("navigateToUrl", Value::list({url, window}));
class ExternalInterfaceManager : public Lifetime {
 public:
  using CallFunction = std::function<Value(std::string_view method, const Value& arguments)>;
  using Callback = std::function<Value(const Value& arguments)>;

  // Null if nobody is there to answer.
  static Value call(std::string_view method, const Value& arguments = {});
  // Lets the page call a function of the game, for the whole run. Without a page nothing happens.
  //
  // Some pages can't call the game. They say so with the start parameter "useProxyCallMovie", and the game
  // asks twice a second what they want ("getMovieProxyEvent").
  static void addCallback(std::string_view name, Callback function);

  // Both are set at the very start. An application answers itself; else the page does.
  static constexpr std::string_view BROWSER = "browser", MOBILE = "mobile";
  static std::string& MODE();
  static CallFunction& callFunction();

 private:
  void checkProxy();

  std::string _mode{BROWSER};
  CallFunction _callFunction;
  std::map<std::string, Callback, std::less<>> _proxyMethods;
  std::uint64_t _proxyTimer = 0;
};

}  // namespace ravelo
