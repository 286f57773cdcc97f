#pragma once

#include <string_view>

// What the web page around the game may ask of it: with its own buttons "like" and "share", and with the menu
// above the game.
namespace ravelo::WebPage {

// Once the player's first account was read. Without a page nothing happens.
void addCallbacks();

// A command of that menu. False if there is none of that name, or no time for it.
bool menuButtonPressed(std::string_view buttonName);

}  // namespace ravelo::WebPage
