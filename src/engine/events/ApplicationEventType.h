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
constexpr std::string_view ANIMAION_STARS_COMPLETE = "ApplicationEventType::ANIMAION_STARS_COMPLETE";

}  // namespace ApplicationEventType

}  // namespace ravelo
