#include "account/player/Statistic.h"

#include <cmath>
#include <utility>

#include "account/player/FwUser.h"
#include "base/Date.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/settings/Settings.h"
#include "engine/settings/Versions.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr std::pair<std::string_view, std::string_view> APPLE_MODELS[] = {
    {"iPad2,1", "iPad 2"},           {"iPad2,2", "iPad 2"},           {"iPad2,3", "iPad 2"},
    {"iPad2,4", "iPad 2"},           {"iPad2,5", "iPad mini"},        {"iPad2,6", "iPad mini"},
    {"iPad2,7", "iPad Mini"},        {"iPad3,1", "iPad 3"},           {"iPad3,2", "iPad 3"},
    {"iPad3,3", "iPad 3"},           {"iPad3,4", "iPad 4"},           {"iPad3,5", "iPad 4"},
    {"iPad3,6", "iPad 4"},           {"iPad4,1", "iPad Air"},         {"iPad4,2", "iPad Air"},
    {"iPad4,4", "iPad mini Retina"}, {"iPad4,5", "iPad mini Retina"}, {"iPhone3,1", "iPhone 4"},
    {"iPhone3,2", "iPhone 4"},       {"iPhone3,3", "iPhone 4"},       {"iPhone4,1", "iPhone 4S"},
    {"iPhone5,1", "iPhone 5"},       {"iPhone5,2", "iPhone 5"},       {"iPhone5,3", "iPhone 5c"},
    {"iPhone5,4", "iPhone 5c"},      {"iPhone6,1", "iPhone 5s"},      {"iPhone6,2", "iPhone 5s"},
    {"iPod5,1", "iPod touch 5G"},    {"AppleTV2,1", "Apple TV 2G"},   {"AppleTV3,1", "Apple TV 3G"},
    {"AppleTV3,2", "AppleTV 3G"},
};

Statistic& self() {
  return Run::get<Statistic>();
}

}  // namespace

std::string Statistic::modelOfApple(std::string_view identifier) {
  for (const auto& [known, model] : APPLE_MODELS)
    if (known == identifier) return std::string(model);
  return {};
}

void Statistic::getMobileData() {
  auto& statistic = self();
  if (!statistic._model.empty() && !statistic._os.empty()) return;
  if (CapabilitiesFW::isAndroid() || CapabilitiesFW::isAmazon()) {
    const auto device = CapabilitiesFW::deviceInfoObject();
    if (!device.isMap()) return;
    statistic._model = device["brand"].toText() + " " + device["model"].toText();
    statistic._os = device["osv"].toText();
    statistic._type = device["os"].toText();
  } else if (const auto& os = CapabilitiesFW::capabilities().os; os.find("iPhone") != os.npos) {
    // "iPhone OS 9.3.2 iPhone6,1"
    const auto words = Text::split(os, " ");
    if (words.size() < 4) return;
    statistic._os = Text::join(std::span(words).first(3), " ");
    statistic._model = modelOfApple(words[3]);
  }
}

std::string Statistic::device_os() {
  return self()._os;
}
std::string Statistic::device_model() {
  return self()._model;
}
std::string Statistic::device_type() {
  return self()._type;
}

int Statistic::userTimeZone() {
  return -Run::device().clock().timeZoneOffset() / 60;
}

int Statistic::Age() {
  const auto age = Framework::user().Age();
  if (!age.empty()) return Text::leadingInt(age);
  const int year = checkDob();
  return year == 0 ? 0 : getUserAgeFromYear(year);
}

int Statistic::checkDob() {
  for (const auto part : Text::split(Framework::user().Birthday(), "-"))
    if (part.size() == 4) return Text::leadingInt(part);
  return 0;
}

int Statistic::getUserAgeFromYear(int year) {
  return Date::localParts(static_cast<double>(Run::device().clock().unixMilliseconds())).year - year;
}

double Statistic::getUserScreen() {
  const auto& device = CapabilitiesFW::capabilities();
  return std::hypot(device.screenResolutionX, device.screenResolutionY) / device.screenDPI;
}

Value Statistic::profile() {
  auto& user = Framework::user();
  const auto& device = CapabilitiesFW::capabilities();
  auto profile = Value::map({{"eid", user.ExternalID()}, {"sex", user.Sex()}, {"age", Age()}});
  const auto addKnown = [&](std::string_view key, const Value& value) {
    if (!value.isMissing()) profile.set(key, value);
  };
  const auto addSetting = [&](std::string_view key, std::string_view name) {
    if (Settings::hasSetting(name)) profile.set(key, Settings::getSetting(name));
  };
  addSetting("flashPlayerVersion", "flashPlayerVersion");
  profile.set("level", user.Level());
  profile.set("iscua", user.Money());
  profile.set("uia", user.PowerUpsCount());
  addKnown("maudau", Settings::USER_DATA()["account"]["maudau"]);
  addKnown("ads", Settings::USER_DATA()["account"]["ads"]);
  profile.set("screenSize", getUserScreen());
  profile.set("screenResolution",
              std::to_string(device.screenResolutionX) + "x" + std::to_string(device.screenResolutionY));
  profile.set("operationSystem", device.os);
  profile.set("capabilities", CapabilitiesFW::capabilitiesString());
  profile.set("deviceInfoString", CapabilitiesFW::deviceInfoString());
  profile.set("device", device_model());
  profile.set("os_mobile", device_type() + " " + device_os());
  profile.set("version", Versions::getVersion());
  addSetting("locale", "LANGUAGE");
  if (const auto groups = Settings::USER_AB_TESTS(); groups.toFlag()) profile.set("ab", groups);
  profile.set("timezone", userTimeZone());
  return profile;
}

}  // namespace ravelo
