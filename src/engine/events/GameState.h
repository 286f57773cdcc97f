#pragma once

#include <string_view>

namespace ravelo {

// Where the player is: on the map or in a level.
namespace GameState {

constexpr std::string_view GAME = "Game";
constexpr std::string_view LOBBY = "Lobby";
constexpr std::string_view CHOOSE_CARDS = "ChooseCards";

}  // namespace GameState

}  // namespace ravelo
