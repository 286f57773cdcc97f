#include "engine/transport/Exception.h"

#include <string>
#include <utility>

#include "base/JsonUtil.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"
#include "engine/transport/Http.h"
#include "match3/log/MovesLog.h"
#include "platform/graphics/Renderer.h"
#include "platform/loop/Device.h"
#include "platform/native/ErrorStack.h"
#include "platform/native/Memory.h"

namespace ravelo {

struct Exception::Reports {
  bool isServerKnown = false, hasOne = false;
  Value waiting;
};

namespace {

constexpr std::size_t MEBIBYTE = 1u << 20;

std::string toText(const Value& value) {
  if (value.isNone()) return "null";
  return value.isText() ? std::string(value.text()) : JsonUtil::encode(value);
}

}  // namespace

struct Exception::Error {
  std::string_view title;
  std::string text, logText;
  std::string stack = {};
};

std::string Exception::describe(std::string_view definition, const Error& error) {
  const std::string rule(44, '-'), longRule(46, '-');
  std::string text = "\n";
  const auto add = [&](std::string_view line) { text.append(line) += '\n'; };
  const auto addSection = [&](std::string_view title, std::string_view content) {
    for (const auto line : {title, std::string_view(longRule), content, std::string_view(rule)})
      add(line);
  };
  const auto addFigure = [&](std::string_view name, std::size_t figure) {
    add("\n" + std::string(name) + ": " + std::to_string(figure));
    add(rule);
  };

  add(std::string(13, '-') + " " + std::string(error.title) + " EXCEPTION " + std::string(17, '-'));
  add(definition);
  add(rule);
  add("Runtime version: " + CapabilitiesFW::capabilities().version);
  add(rule);
  add("AppVersion:");
  add(Versions::getVersion());
  add(longRule);
  if (!error.stack.empty())
    for (const std::string_view line : {"STACK:", longRule.c_str(), error.stack.c_str(), longRule.c_str()})
      add(line);
  addSection("ERROR:", error.logText);
  addSection("ErrorAdditionalData:", JsonUtil::encode(GameModelConfig::movesLog().log()));

  auto& device = Run::device();
  if (const auto pictures = device.renderer().statistics().textureBytes)
    addFigure("totalGPUMemory", pictures / MEBIBYTE);
  if (const auto memory = Memory::inUse()) addFigure("totalMemory", memory / MEBIBYTE);
  addFigure("time in game sec", static_cast<std::size_t>(device.clock().milliseconds() / 1000));
  return text;
}

Exception::Exception(std::string_view type, std::string_view definition, const Value& e, const Value& data) {
  report(type, definition, {"MANUALLY GENERATED", toText(e), JsonUtil::encode(e)}, data);
}

Exception::Exception(std::string_view type, std::string_view definition, const std::exception& e,
                     const Value& data) {
  const auto text = describeError(e);
  report(type, definition, {"PROGRAMM", text, text, stackOf(e)}, data);
}

void Exception::report(std::string_view type, std::string_view definition, const Error& error,
                       const Value& data) {
  auto& reports = Run::get<Reports>();
  if (std::exchange(reports.hasOne, true)) return;
  const auto report = Value::map({
      {"type", type.empty() ? "unknown" : type},
      {"definition", Debug::withoutSecrets(definition)},
      {"e", Debug::withoutSecrets(error.text)},
      {"data", Debug::withoutSecrets(data.isNone() ? Debug::getAllLog("\n") : toText(data))},
  });
  if (reports.isServerKnown)
    sendException(report);
  else
    reports.waiting = report;
  Debug::error(describe(definition, error));
}

void Exception::onServerKnown() {
  auto& reports = Run::get<Reports>();
  reports.isServerKnown = true;
  if (const auto report = std::exchange(reports.waiting, {}); !report.isMissing()) sendException(report);
}

void Exception::sendException(Value report) {
  report.set("version", Versions::getVersion());
  report.set("vendor", CapabilitiesFW::getVendor());
  const auto& player = Settings::USER_DATA()["account"]["ExternalID"];
  report.set("eid", player.isNone() ? Value(0) : player);
  Http::Request(Settings::PROTO() + Settings::getSetting("HTTP_SERVER").toText() +
                    Settings::getSetting("HTTP_SERVER_PATH").toText() + "exception.php",
                report);
}

}  // namespace ravelo
