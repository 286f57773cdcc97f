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

// Assets and sounds.
constexpr std::string_view ASSETS_PACKS_LOADING_PROGRESS =
    "FwEventType::ASSETS_PACKS_LOADING_PROGRESS";  // {progress}: 0 to 1
constexpr std::string_view ASSETS_PACKS_LOADING_COMPLETE = "FwEventType::ASSETS_PACKS_LOADING_COMPLETE";
constexpr std::string_view ASSETS_PACKS_LOADING_ERROR = "FwEventType::ASSETS_PACKS_LOADING_ERROR";
constexpr std::string_view ASSETS_PACK_LOADING_ERROR =
    "FwEventType::ASSETS_PACK_LOADING_ERROR";  // {pack}: its name
constexpr std::string_view EXTRA_ASSETS_LOADED = "FwEventType::EXTRA_ASSETS_LOADED";
constexpr std::string_view SOURCE_LOADED = "FwEventType::SOURCE_LOADED";  // {code, content}
constexpr std::string_view SOUND_LOADING_COMPLETE =
    "FwEventType::SOUND_LOADING_COMPLETE";  // {collection, name}; raised on the sound manager, not on the bus
constexpr std::string_view SOUND_LOADING_ERROR = "FwEventType::SOUND_LOADING_ERROR";  // the same

// Dialogs, popups and the busy overlay.
constexpr std::string_view DIALOG_SHOW_EVENT =
    "FwEventType::DIALOG_SHOW_EVENT";  // the name of the dialog's class
constexpr std::string_view DIALOG_HIDE_EVENT = "FwEventType::DIALOG_HIDE_EVENT";  // the dialog
constexpr std::string_view POPUPS_LIST_IS_CLEAR = "FwEventType::POPUPS_LIST_IS_CLEAR";
constexpr std::string_view CAST_DONE = "FwEventType::CAST_DONE";  // the captured picture, or null
constexpr std::string_view MAIN_APP_SHOW_PRELOADER = "FwEventType::MAIN_APP_SHOW_PRELOADER";  // {action}
constexpr std::string_view MAIN_APP_HIDE_PRELOADER = "FwEventType::MAIN_APP_HIDE_PRELOADER";  // {action}
constexpr std::string_view MAIN_APP_SHOW_PRELOADER_60 = "FwEventType::MAIN_APP_SHOW_PRELOADER_60";
constexpr std::string_view MAIN_APP_HIDE_PRELOADER_60 = "FwEventType::MAIN_APP_HIDE_PRELOADER_60";
constexpr std::string_view HIDE_POPUPS_AND_MESSAGES = "FwEventType::HIDE_POPUPS_AND_MESSAGES";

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

// Nothing in the game raises or hears these yet.
constexpr std::string_view UNIQUE_IDS_RECEIVED = "FwEventType::UNIQUE_IDS_RECEIVED";  // {UDID}
constexpr std::string_view ACCOUNT_CHANGED = "FwEventType::ACCOUNT_CHANGED";
constexpr std::string_view HTTP_IO_ERROR = "FwEventType::HTTP_IO_ERROR";  // {func}: the retry function
constexpr std::string_view HTTP_SECURITY_ERROR = "FwEventType::HTTP_SECURITY_ERROR";
constexpr std::string_view SOUND_LOADING_PROGRESS =
    "FwEventType::SOUND_LOADING_PROGRESS";  // {collection, name, percent}
constexpr std::string_view REMOTE_MANAGER_LOADING_PROGRESS =
    "FwEventType::REMOTE_MANAGER_LOADING_PROGRESS";  // {progress}
constexpr std::string_view REMOTE_MANAGER_LOADING_COMPLETE = "FwEventType::REMOTE_MANAGER_LOADING_COMPLETE";
constexpr std::string_view SERVER_TIME_CHANGED = "FwEventType::SERVER_TIME_CHANGED";
constexpr std::string_view SERVER_UNIX_TIME_CHANGED = "FwEventType::SERVER_UNIX_TIME_CHANGED";
constexpr std::string_view NEXTDAY_TIME_CHANGED = "FwEventType::SERVER_TIME_CHANGED";  // the same event
constexpr std::string_view MOUSE_EVENT_OVER = "FwEventType::MOUSE_EVENT_OVER";
constexpr std::string_view MOUSE_EVENT_OUT = "FwEventType::MOUSE_EVENT_OUT";
constexpr std::string_view MOUSE_EVENT_MOVE = "FwEventType::MOUSE_EVENT_MOVE";
constexpr std::string_view MOUSE_CATCH = "FwEventType::MOUSE_CATCH";
constexpr std::string_view CLICK_USER = "FwEventType::CLICK_USER";
constexpr std::string_view ASSETS_PACK_LOADING_COMPLETE = "FwEventType::ASSETS_PACK_LOADING_COMPLETE";
constexpr std::string_view ACCOUNT_CHOOSE = "FwEventType::ACCOUNT_CHOOSE";
constexpr std::string_view CHAT_SKIN = "FwEventType::CHAT_SKIN";
constexpr std::string_view ADD_MESSAGE_TO_CHAT = "FwEventType::SEND_CHAT_MESSAGE";  // its older name
constexpr std::string_view SHOW_TUTORIAL = "FwEventType::SHOW_TUTORIAL";
constexpr std::string_view CHILD_ADDED = "FwEventType::CHILD_ADDED";
constexpr std::string_view STAGE_QUALITY_CHANGED = "FwEventType::STAGE_QUALITY_CHANGED";
constexpr std::string_view BILLING_MOBILE_PRICEPOINTS_LOADED =
    "FwEventType::BILLING_MOBILE_PRICEPOINTS_LOADED";
constexpr std::string_view IOS_GAME_CENTER_SHOW_LEADERBOARD = "FwEventType::IOS_GAME_CENTER_SHOW_LEADERBOARD";
constexpr std::string_view INGAME_RESIZE = "FwEventType::INGAME_RESIZE";
constexpr std::string_view STAGE_RESIZED = "FwEventType::STAGE_RESIZED";
constexpr std::string_view STAGE_RESIZE_STARTED = "FwEventType::STAGE_RESIZE_STARTED";
constexpr std::string_view DIALOG_HIDE_STARTED = "FwEventType::DIALOG_HIDE_STARTED";
constexpr std::string_view DIALOG_SHOW = "FwEventType::DIALOG_SHOW";
constexpr std::string_view DIALOG_CLOSE = "FwEventType::DIALOG_CLOSE";
constexpr std::string_view ANIMATION_FINISHED = "FwEventType::ANIMATION_FINISHED";
constexpr std::string_view ANIMATION_COMPLETE = "FwEventType::ANIMATION_COMPLETE";
constexpr std::string_view SOUND_NOT_FOUND = "FwEventType::SOUND_NOT_FOUND";
constexpr std::string_view SOUND_LOADED = "FwEventType::SOUND_LOADED";
constexpr std::string_view PROGRESS = "FwEventType::PROGRESS";
constexpr std::string_view SAVE_PROGRESS = "FwEventType::SAVE_PROGRESS";
constexpr std::string_view UPDATE_STATUS_ONLINE = "FwEventType::UPDATE_STATUS_ONLINE";
constexpr std::string_view DEVICE_INFO_LOADED = "FwEventType::DEVICE_INFO_LOADED";
constexpr std::string_view PING_IS_BAD = "FwEventType::PING_IS_BAD";
constexpr std::string_view BUY_DOUBLE_PACK_PROMO_FINISH = "FwEventType::BUY_DOUBLE_PACK_PROMO_FINISH";
constexpr std::string_view UPDATE_MONEY_FIELD = "FwEventType::UPDATE_MONEY_FIELD";
constexpr std::string_view PHOTO_PUBLISHED = "FwEventType::PHOTO_PUBLISHED";
constexpr std::string_view PHOTO_PUBLISH_ERROR = "FwEventType::PHOTO_PUBLISH_ERROR";
constexpr std::string_view PHOTO_PUBLISH_IN_PROGRESS = "FwEventType::PHOTO_PUBLISH_IN_PROGRESS";
constexpr std::string_view PROMO_SHOWED = "FwEventType::PROMO_SHOWED";

}  // namespace FwEventType

// Libraries that the game loads. It has none yet.
namespace SwfLoaderEventType {

constexpr std::string_view SWF_LOADED = "SwfLoaderEventType::SWF_LOADED";
constexpr std::string_view SWF_LOADING_ERROR = "SwfLoaderEventType::SWF_LOADING_ERROR";

}  // namespace SwfLoaderEventType

}  // namespace ravelo
