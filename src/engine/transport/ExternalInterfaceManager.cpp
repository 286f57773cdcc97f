#include "engine/transport/ExternalInterfaceManager.h"

#include <utility>

#include "base/ObjectUtils.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int PROXY_INTERVAL = 500;  // milliseconds

ExternalInterfaceManager& self() {
  return Run::get<ExternalInterfaceManager>();
}

Page* page() {
  return ExternalInterfaceManager::MODE() == ExternalInterfaceManager::BROWSER ? Run::device().page()
                                                                               : nullptr;
}

}  // namespace

std::string& ExternalInterfaceManager::MODE() {
  return self()._mode;
}
ExternalInterfaceManager::CallFunction& ExternalInterfaceManager::callFunction() {
  return self()._callFunction;
}

Value ExternalInterfaceManager::call(std::string_view method, const Value& arguments) {
  if (auto* host = page()) return host->call(method, arguments);
  return callFunction() ? callFunction()(method, arguments) : nullptr;
}

void ExternalInterfaceManager::addCallback(std::string_view name, Callback function) {
  auto* host = page();
  if (!host) return;
  auto& manager = self();
  if (!Settings::FLASHVARS()["useProxyCallMovie"].toFlag())  // a page may outlive the game
    return host->addCallback(name,
                             [run = manager.life(), function = std::move(function)](const Value& arguments) {
                               return run.expired() ? Value() : function(arguments);
                             });

  manager._proxyMethods.insert_or_assign(std::string(name), std::move(function));
  if (manager._proxyTimer) return;
  manager._proxyTimer =
      Run::device().timers().callEvery(PROXY_INTERVAL, manager.alive([&manager] { manager.checkProxy(); }));
  Debug::log("ExternalInterfaceManager::addCallback - proxy calling enabled.");
}

void ExternalInterfaceManager::checkProxy() {
  const auto methods = _proxyMethods;  // a call may add others
  for (const auto& [name, function] : methods) {
    const auto event = call("getMovieProxyEvent", Value::list({name}));
    if (!event.toFlag()) continue;
    const auto values = ObjectUtils::getValues(event);
    auto arguments = Value::list();
    for (std::size_t index = 1; index < values.size(); ++index)  // the first is the page's own mark
      arguments.push(values[index]);
    function(arguments);
  }
}

}  // namespace ravelo
