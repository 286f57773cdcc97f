#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// What the device says about itself, read once at the start of the run.
struct Capabilities {
  std::string manufacturer, os, cpuArchitecture;
  std::vector<std::string> languages;  // "pt-BR", in order of preference
  std::string version;                 // of the runtime: a platform code, a blank, four numbers
  int screenResolutionX = 0, screenResolutionY = 0;
  double screenDPI = 72;
  bool hasTouchScreen = false, isDebugger = false;

  static Capabilities ofDevice();
};

// Which platform the game runs on, and what it can do.
class CapabilitiesFW {
 public:
  CapabilitiesFW();

  static constexpr std::string_view VENDOR_WEB = "web";
  static constexpr std::string_view VENDOR_ANDROID = "android";
  static constexpr std::string_view VENDOR_IOS = "ios";
  static constexpr std::string_view VENDOR_WINDOWS = "windows";  // every desktop
  static constexpr std::string_view VENDOR_AMAZON = "amazon";
  static std::string& CUSTOM_VENDOR();  // only "amazon" has an effect

  // The platform's code, which every request to a server carries.
  static std::string getVendor();
  static bool isWEB();
  static bool isAndroid();
  static bool isIOS();
  static bool isWindows();
  static bool isMac();
  static bool isAmazon();
  static bool isStandalone();  // any desktop

  // The model of a phone or tablet, or "unknown".
  static std::string getDevice();
  static bool isSlowDevice();

  // "name:value|name:value...": for support and analytics.
  static std::string capabilitiesString();
  static std::string deviceInfoString();  // the operating system in lower case, once prepared
  static void prepareDeviceInfo();
  static Value deviceInfoObject();

  // The game's language for the first language that the player reads.
  static std::string getLanguage();

  static Capabilities& capabilities();

 private:
  Capabilities _capabilities;
  std::string _customVendor, _deviceInfo;
};

}  // namespace ravelo
