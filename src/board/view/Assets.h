#pragma once

#include <string>
#include <string_view>

namespace ravelo {
struct ObjectTraits;
}

// Names of the pictures that stand for things of the game. "" where there is none.
namespace ravelo::Assets {

// Boosters and goods, by their code: in shops and prizes, on the button that chooses the booster, and at the
// pointer while it is aimed.
std::string getBoosterIcon(std::string_view code);
std::string getBoosterButton(std::string_view code);
std::string getBoosterCursor(std::string_view code);

// What is collected: a colour or a kind of drop.
std::string getItemIcon(std::string_view name);
std::string getItemIconByColor(std::string_view color);
std::string getItemIconByType(std::string_view type);

// A blocker at rest, with the lives that it has: "sand3_idle".
std::string getBlockerPicture(const ObjectTraits& blocker);

// Of a type of level: large for dialogs, small for the panel beside the board.
std::string getLevelIconNameByType(std::string_view type);
std::string getLevelTargetIconName(std::string_view type);

std::string getMikeByPlace(int place);                 // the medal of a score list
std::string getPackIconByName(std::string_view name);  // "..._3" is a special pack of the third kind

}  // namespace ravelo::Assets
