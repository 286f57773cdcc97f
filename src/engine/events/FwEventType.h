#pragma once

#include <string_view>

namespace ravelo {

// Names of the framework's events: start-up, assets, dialogs, the player's record, purchases.
// Most travel on the framework bus. The payload stands beside the name; without one the data is null.
namespace FwEventType {

// Start-up, device and application life.
constexpr std::string_view HTTP_AVAILABLE = "FwEventType::HTTP_AVAILABLE";
constexpr std::string_view HTTP_NOT_AVAILABLE = "FwEventType::HTTP_NOT_AVAILABLE";
constexpr std::string_view FRAMEWORK_INITIALIZED = "FwEventType::FRAMEWORK_INITIALIZED";
constexpr std::string_view DIALOGS_INITIALIZED = "FwEventType::DIALOGS_INITIALIZED";
constexpr std::string_view APP_LOAD_AND_READY = "FwEventType::APP_LOAD_AND_READY";
constexpr std::string_view CHECK_VERSION = "FwEventType::CHECK_VERSION";
constexpr std::string_view BACK_KEY_PRESSED = "FwEventType::BACK_KEY_PRESSED";
constexpr std::string_view EXIT_APP = "FwEventType::EXIT_APP";
constexpr std::string_view LANGUAGE_CHANGED = "FwEventType::LANGUAGE_CHANGED";
constexpr std::string_view HTTP_REQUESTED = "FwEventType::HTTP_REQUESTED";  // {url, variables}
constexpr std::string_view LOCAL_NOTIFICATION_RECEIVED =
    "FwEventType::LOCAL_NOTIFICATION_RECEIVED";  // {type, notificationId, isAppActive, payload}

// Assets, sounds and libraries.
constexpr std::string_view ASSETS_PACKS_LOADING_PROGRESS =
    "FwEventType::ASSETS_PACKS_LOADING_PROGRESS";  // {progress}: 0 to 1
constexpr std::string_view ASSETS_PACKS_LOADING_COMPLETE = "FwEventType::ASSETS_PACKS_LOADING_COMPLETE";
constexpr std::string_view ASSETS_PACKS_LOADING_ERROR = "FwEventType::ASSETS_PACKS_LOADING_ERROR";
constexpr std::string_view ASSETS_PACK_LOADING_ERROR =
    "FwEventType::ASSETS_PACK_LOADING_ERROR";  // {pack}: its name
constexpr std::string_view EXTRA_ASSETS_LOADED = "FwEventType::EXTRA_ASSETS_LOADED";
constexpr std::string_view SOURCE_LOADED = "FwEventType::SOURCE_LOADED";  // {code, content}

// Dialogs, popups and the busy overlay.
constexpr std::string_view DIALOG_SHOW_EVENT =
    "FwEventType::DIALOG_SHOW_EVENT";  // the name of the dialog's class
constexpr std::string_view DIALOG_HIDE_EVENT = "FwEventType::DIALOG_HIDE_EVENT";  // the dialog
constexpr std::string_view POPUPS_LIST_IS_CLEAR = "FwEventType::POPUPS_LIST_IS_CLEAR";
constexpr std::string_view CAST_DONE = "FwEventType::CAST_DONE";  // the captured picture, or null
constexpr std::string_view MAIN_APP_SHOW_PRELOADER = "FwEventType::MAIN_APP_SHOW_PRELOADER";  // {action}
constexpr std::string_view MAIN_APP_HIDE_PRELOADER = "FwEventType::MAIN_APP_HIDE_PRELOADER";  // {action}

// Player, shop, messages and promotions.
constexpr std::string_view USER_UPDATED =
    "FwEventType::USER_UPDATED";  // the player record; raised on the application object, not on the bus
constexpr std::string_view USER_DATA_UPDATED = "FwEventType::USER_DATA_UPDATED";
constexpr std::string_view DEPOSITS_LOADED = "FwEventType::DEPOSITS_LOADED";
constexpr std::string_view DEPOSITS_LOADED_AND_UPDATED = "FwEventType::DEPOSITS_LOADED_AND_UPDATED";
constexpr std::string_view BILLING_REQUEST_BUY_DONE =
    "FwEventType::BILLING_REQUEST_BUY_DONE";  // the purchase result
constexpr std::string_view BILLING_REQUEST_BUY_FAILED =
    "FwEventType::BILLING_REQUEST_BUY_FAILED";  // the purchase result
constexpr std::string_view BILLING_REQUEST_BUY_DISMISSED =
    "FwEventType::BILLING_REQUEST_BUY_DISMISSED";  // the purchase result
constexpr std::string_view BILLING_REQUEST_BUY_PENDING =
    "FwEventType::BILLING_REQUEST_BUY_PENDING";  // the purchase result
constexpr std::string_view BILLING_MOBILE_PRODUCTS_FAILED = "FwEventType::BILLING_MOBILE_PRODUCTS_FAILED";
constexpr std::string_view MESSAGES_UPDATED = "FwEventType::MESSAGES_UPDATED";
constexpr std::string_view PROMO_UPDATED = "FwEventType::PROMO_UPDATED";

}  // namespace FwEventType

}  // namespace ravelo
