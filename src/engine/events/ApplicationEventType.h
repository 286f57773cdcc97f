#pragma once

#include <string_view>

namespace ravelo {

// Names of the game's own events: lives, boosters, the level's screen and the map.
// They travel on the framework bus. The payload stands beside the name; without one the data is null.
namespace ApplicationEventType {

// Player, shop, messages and promotions.
constexpr std::string_view CHANGE_LIVES_COUNT = "ApplicationEventType::CHANGE_LIVES_COUNT";
constexpr std::string_view UPDATE_BOOSTERS_COUNT = "ApplicationEventType::UPDATE_BOOSTERS_COUNT";
constexpr std::string_view CHANGE_BOOSTER_COUNT =
    "ApplicationEventType::CHANGE_BOOSTER_COUNT";  // {type, amount} or {type, count}

// Level screen and map.
constexpr std::string_view BOOSTER_ACTIVATE = "ApplicationEventType::BOOSTER_ACTIVATE";  // the booster's name
constexpr std::string_view BOOSTER_USE = "ApplicationEventType::BOOSTER_USE";
constexpr std::string_view BOOSTERS_LOCK = "ApplicationEventType::BOOSTERS_LOCK";  // a flag
constexpr std::string_view BOOSTERS_DEACTIVATE = "ApplicationEventType::BOOSTERS_DEACTIVATE";
constexpr std::string_view LOCK_GAME_FIELD_GUI =
    "ApplicationEventType::LOCK_GAME_FIELD_GUI";  // true while the player may not move
constexpr std::string_view MAP_MOVEMENT_TO_NEW_LEVEL_OVER =
    "ApplicationEventType::MAP_MOVEMENT_TO_NEW_LEVEL_OVER";
constexpr std::string_view ANIMAION_STARS_COMPLETE = "ApplicationEventType::ANIMAION_STARS_COMPLETE";
constexpr std::string_view DIALOG_SHOW = "ApplicationEventType::DIALOG_SHOW";  // tips hide

// Nothing in the game raises or hears these yet.
constexpr std::string_view BOOSTER_LOADED = "ApplicationEventType::BOOSTER_LOADED";  // {type}
constexpr std::string_view MAP_MOVEMENT_OVER = "ApplicationEventType::MAP_MOVEMENT_OVER";
constexpr std::string_view ROAD_POINT_FINISH_ANIMATION = "ApplicationEventType::ROAD_POINT_FINISH_ANIMATION";
constexpr std::string_view SOUND_NOT_FOUND_IN_MANAGER = "ApplicationEventType::SOUND_NOT_FOUND_IN_MANAGER";
constexpr std::string_view PROCESSING_RESULT_DIALOG_HIDE =
    "ApplicationEventType::PROCESSING_RESULT_DIALOG_HIDE";
constexpr std::string_view FINISH_SALE_COIN_TIME = "ApplicationEventType::FINISH_SALE_COIN_TIME";
constexpr std::string_view DELITE_BONUSES = "ApplicationEventType::DELITE_BONUSES";
constexpr std::string_view RIGHT_TAP = "ApplicationEventType::RIGHT_TAP";
constexpr std::string_view WRONG_TAP = "ApplicationEventType::WRONG_TAP";
constexpr std::string_view RIGHT_MOVE = "ApplicationEventType::RIGHT_MOVE";
constexpr std::string_view WRONG_MOVE = "ApplicationEventType::WRONG_MOVE";
constexpr std::string_view INGAME_HELP_TUTORIAL_SHOWED = "ApplicationEventType::INGAME_HELP_TUTORIAL_SHOWED";
constexpr std::string_view UNLOCK_LOCATION_AFTER_PORTAL =
    "ApplicationEventType::UNLOCK_LOCATION_AFTER_PORTAL";
constexpr std::string_view WALL_OF_TREES_ANIM_COMPLETED =
    "ApplicationEventType::WALL_OF_TREES_ANIM_COMPLETED";
constexpr std::string_view DIALOG_CLOSE = "ApplicationEventType::DIALOG_CLOSE";
constexpr std::string_view MAP_TITLE_INIT_COMPLETE = "ApplicationEventType::MAP_TITLE_INIT_COMPLETE";
constexpr std::string_view TELEPORT_INIT = "ApplicationEventType::TELEPORT_INIT";
constexpr std::string_view ADD_PLAY_WINDOW_STARTED = "ApplicationEventType::ADD_PLAY_WINDOW_STARTED";
constexpr std::string_view INVATE_USER = "ApplicationEventType::INVATE_USER";
constexpr std::string_view UPDATE_AWARD = "ApplicationEventType::UPDATE_AWARD";
constexpr std::string_view CHANGE_WHEEL_FREE_STATUS = "ApplicationEventType::CHANGE_WHEEL_FREE_STATUS";
constexpr std::string_view CALLBACK_WIN_SECTOR_ON_WHEEL =
    "ApplicationEventType::CALLBACK_WIN_SECTOR_ON_WHEEL";
constexpr std::string_view BUY_LIFE = "ApplicationEventType::BUY_LIFE";
constexpr std::string_view SOUND_LOADED = "ApplicationEventType::SOUND_LOADED";
constexpr std::string_view CHANGE_LANGUAGE = "ApplicationEventType::CHANGE_LANGUAGE";
constexpr std::string_view STAGE_RESIZED = "ApplicationEventType::STAGE_RESIZED";
constexpr std::string_view STAGE_RESIZE_STARTED = "ApplicationEventType::STAGE_RESIZE_STARTED";
constexpr std::string_view ADDITIONAL_ASSETS_LOAD_END = "ApplicationEventType::ADDITIONAL_ASSETS_LOAD_END";
constexpr std::string_view ADDITIONAL_ASSETS_LOAD_START =
    "ApplicationEventType::ADDITIONAL_ASSETS_LOAD_START";
constexpr std::string_view DIALOG_HIDE_STARTED = "ApplicationEventType::DIALOG_HIDE_STARTED";
constexpr std::string_view INGAME_RESIZE = "ApplicationEventType::INGAME_RESIZE";
constexpr std::string_view PLAY_WINDOW_DESTROY = "ApplicationEventType::PLAY_WINDOW_DESTROY";
constexpr std::string_view PLAY_WINDOW_DESTROYED = "ApplicationEventType::PLAY_WINDOW_DESTROYED";
constexpr std::string_view CHANGE_MONEY = "ApplicationEventType::CHANGE_MONEY";
constexpr std::string_view UPDATE_STATUS_ONLINE = "ApplicationEventType::UPDATE_STATUS_ONLINE";
constexpr std::string_view SAVE_PROGRESS = "ApplicationEventType::SAVE_PROGRESS";
constexpr std::string_view GAME_SCREEN_INITIALIZED = "ApplicationEventType::GAME_SCREEN_INITIALIZED";
constexpr std::string_view PRELOADER_REMOVED = "ApplicationEventType::PRELOADER_REMOVED";
constexpr std::string_view PRELOADER_TICK_EVENT = "ApplicationEventType::PRELOADER_TICK_EVENT";
constexpr std::string_view TICK_FINISH = "ApplicationEventType::TICK_FINISH";
constexpr std::string_view LEVEL_LOAD_ERROR = "ApplicationEventType::LEVEL_LOAD_ERROR";
constexpr std::string_view MAP_SHOW = "ApplicationEventType::MAP_SHOW";
constexpr std::string_view TIMER_OPEN_LOCATION_FINISH = "ApplicationEventType::TIMER_OPEN_LOCATION_FINISH";
constexpr std::string_view HIDE_MAIL_MENU = "ApplicationEventType::HIDE_MAIL_MENU";
constexpr std::string_view FINISH_TIME_SALE = "ApplicationEventType::FINISH_TIME_SALE";
constexpr std::string_view DEBUG_MOVE = "ApplicationEventType::DEBUG_MOVE";
constexpr std::string_view CALCSIZE = "ApplicationEventType::CALCSIZE";
constexpr std::string_view LOADER_PERCENT_CHANGE = "ApplicationEventType::LOADER_PERCENT_CHANGE";
constexpr std::string_view BUY_BOOSTER = "ApplicationEventType::BUY_BOOSTER";

}  // namespace ApplicationEventType

}  // namespace ravelo
