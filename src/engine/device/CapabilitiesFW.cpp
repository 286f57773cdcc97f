#include "engine/device/CapabilitiesFW.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <utility>

#if __has_include(<sys/utsname.h>)
#include <sys/utsname.h>
#endif

#include "base/Text.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

using namespace std::string_view_literals;

// Models of phones and tablets. The first one that a device's own name contains counts.
struct Model {
  std::string_view code;
  bool isSlow;
};
constexpr std::array IOS_DEVICES{
    Model{"iPhone1,1", true}, Model{"iPhone1", true},    Model{"iPhone2", true},  Model{"iPhone3", true},
    Model{"iPhone4", false},  Model{"iPhone7,1", false}, Model{"iPhone", false},  Model{"iPad1", true},
    Model{"iPad2", false},    Model{"iPad3", false},     Model{"iPad", false},    Model{"iPod1,1", true},
    Model{"iPod2,1", true},   Model{"iPod3,1", true},    Model{"iPod4,1", false}, Model{"iPod", false}};
constexpr std::string_view UNKNOWN = "unknown";

// Languages of devices for which the game has another one. All that it lacks play in English.
constexpr std::pair<std::string_view, std::string_view> RELATED_LANGUAGES[] = {{"uk", "ru"}, {"br", "ru"}};

struct System {
  std::string_view name, code, manufacturer;
};
constexpr System SYSTEMS[] = {{"Linux", "LNX", "Linux"},
                              {"Windows", "WIN", "Windows"},
                              {"Mac OS X", "MAC", "Macintosh"},
                              {"Android", "AND", "Android Linux"},
                              {"iOS", "IOS", "iOS"}};

const Capabilities& device() {
  return CapabilitiesFW::capabilities();
}
bool contains(const std::string& text, std::string_view part) {
  return text.find(part) != text.npos;
}

}  // namespace

Capabilities Capabilities::ofDevice() {
  Capabilities found;
  const std::string_view platform = SDL_GetPlatform();
  const auto* system = std::ranges::find(SYSTEMS, platform, &System::name);
  if (system == std::end(SYSTEMS)) system = SYSTEMS;  // some other desktop
  found.manufacturer = system->manufacturer;
  found.version = std::string(system->code) + " 1,0,0,0";
  found.os = platform;
#if __has_include(<sys/utsname.h>)
  if (utsname names; uname(&names) == 0) {
    found.cpuArchitecture = names.machine;
    // A phone of that maker names its model as the last word.
    found.os = system->code == "IOS"sv ? "iPhone OS " + std::string(names.release) + " " + names.machine
                                       : std::string(platform) + " " + names.release;
  }
#endif

  if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
    for (const auto* locale = locales; locale->language; ++locale)
      found.languages.push_back(locale->country ? std::string(locale->language) + "-" + locale->country
                                                : std::string(locale->language));
    SDL_free(locales);
  }

  if (SDL_DisplayMode mode; SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDesktopDisplayMode(0, &mode) == 0) {
    found.screenResolutionX = mode.w;
    found.screenResolutionY = mode.h;
    float dpi = 0;
    if (SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) == 0 && dpi > 0) found.screenDPI = dpi;
  }
  found.hasTouchScreen = SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetNumTouchDevices() > 0;
#ifndef NDEBUG
  found.isDebugger = true;
#endif
  return found;
}

CapabilitiesFW::CapabilitiesFW() : _capabilities(Capabilities::ofDevice()) {}

Capabilities& CapabilitiesFW::capabilities() {
  return Run::get<CapabilitiesFW>()._capabilities;
}
std::string& CapabilitiesFW::CUSTOM_VENDOR() {
  return Run::get<CapabilitiesFW>()._customVendor;
}

std::string CapabilitiesFW::getVendor() {
  if (!Settings::MOBILE()) return std::string(VENDOR_WEB);
  if (isAndroid()) return std::string(VENDOR_ANDROID);
  if (isIOS()) return std::string(VENDOR_IOS);
  if (isAmazon()) return std::string(VENDOR_AMAZON);
  return std::string(VENDOR_WINDOWS);
}

bool CapabilitiesFW::isWEB() {
  return !Settings::MOBILE();
}
bool CapabilitiesFW::isAndroid() {
  return contains(device().manufacturer, "Android") && !isAmazon();
}
bool CapabilitiesFW::isIOS() {
  return contains(device().os, "iPhone");
}
bool CapabilitiesFW::isWindows() {
  return contains(device().os, "Windows");
}
bool CapabilitiesFW::isMac() {
  return contains(device().os, "Mac OS");
}
bool CapabilitiesFW::isAmazon() {
  return CUSTOM_VENDOR() == VENDOR_AMAZON;
}
bool CapabilitiesFW::isStandalone() {
  return !isWEB() && !isAndroid() && !isIOS() && !isAmazon();
}

std::string CapabilitiesFW::getDevice() {
  const auto words = Text::split(device().os, " ");
  if (words.size() < 4 || words[0] != "iPhone" || words[1] != "OS") return std::string(UNKNOWN);
  for (const auto& model : IOS_DEVICES)
    if (words[3].find(model.code) != words[3].npos) return std::string(model.code);
  return std::string(UNKNOWN);
}

bool CapabilitiesFW::isSlowDevice() {
  const auto name = getDevice();
  return std::any_of(IOS_DEVICES.begin(), IOS_DEVICES.end(),
                     [&](const Model& model) { return model.code == name && model.isSlow; });
}

std::string CapabilitiesFW::capabilitiesString() {
  const auto& own = device();
  const auto language = own.languages.empty() ? std::string("en") : own.languages.front();
  const std::pair<std::string_view, Value> values[] = {
      {"avHardwareDisable", false},
      {"hasAccessibility", false},
      {"hasAudio", true},
      {"hasAudioEncoder", false},
      {"hasEmbeddedVideo", false},
      {"hasIME", true},
      {"hasMP3", true},
      {"hasPrinting", false},
      {"hasScreenBroadcast", false},
      {"hasScreenPlayback", false},
      {"hasStreamingAudio", false},
      {"hasStreamingVideo", false},
      {"hasTLS", true},
      {"hasVideoEncoder", false},
      {"isDebugger", own.isDebugger},
      {"isEmbeddedInAcrobat", false},
      {"language", language.substr(0, language.find('-'))},
      {"localFileReadDisable", false},
      {"manufacturer", own.manufacturer},
      {"maxLevelIDC", ""},
      {"os", own.os},
      {"pixelAspectRatio", 1},
      {"playerType", "Desktop"},
      {"screenColor", "color"},
      {"screenDPI", own.screenDPI},
      {"screenResolutionX", own.screenResolutionX},
      {"screenResolutionY", own.screenResolutionY},
      {"serverString", ""},
      {"touchscreenType", own.hasTouchScreen ? "finger" : "none"},
      {"version", own.version},
      {"languages", Text::join(own.languages, ",")},
      {"cpuArchitecture", own.cpuArchitecture},
      {"supports32BitProcesses", sizeof(void*) == 4},
      {"supports64BitProcesses", sizeof(void*) == 8},
  };
  std::string text;
  for (const auto& [name, value] : values)
    text.append(text.empty() ? "" : "|").append(name).append(":").append(value.toText());
  return text;
}

std::string CapabilitiesFW::deviceInfoString() {
  return Run::get<CapabilitiesFW>()._deviceInfo;
}
void CapabilitiesFW::prepareDeviceInfo() {
  Run::get<CapabilitiesFW>()._deviceInfo = Text::toLower(device().os);
}
Value CapabilitiesFW::deviceInfoObject() {
  return Value::map();
}

std::string CapabilitiesFW::getLanguage() {
  const auto& languages = device().languages;
  const auto first = languages.empty() ? std::string("en") : Text::toLower(languages.front());
  auto language = first.substr(0, first.find('-'));
  for (const auto& [spoken, shown] : RELATED_LANGUAGES)
    if (language == spoken) language = shown;
  return Locale::hasLanguage(language) ? language : "en";
}

}  // namespace ravelo
