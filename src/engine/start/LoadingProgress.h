#pragma once

namespace ravelo {

// How much of the start is done, in percent, when a step of it ends.
namespace LoadingProgress {

constexpr int DEVICE_SETTINGS_LOADED = 5;
constexpr int APP_LOADED = 30;
constexpr int FRAMEWORK_INITIALIZED = 31;
constexpr int SETTINGS_LOADED = 32;
constexpr int APP_INITIALIZED = 33;
constexpr int EXTERNAL_USER_DATA_READY = 35;
constexpr int BEGIN_PRELOAD_ASSETS = 40;
constexpr int END_PRELOAD_ASSETS = 94;
constexpr int START_INITIALIZE = 95;
constexpr int DIALOG_INITIALIZED = 99;
constexpr int APP_READY = 100;

}  // namespace LoadingProgress

}  // namespace ravelo
