#pragma once

#include <string>
#include <string_view>

// Names of the pictures that stand for goals. "" where there is none.
namespace ravelo::Assets {

// Of a type of level: large for dialogs, small for the panel beside the board.
std::string getLevelIconNameByType(std::string_view type);
std::string getTargetIconNameByType(std::string_view type);
// Of what is collected: a colour or a kind of drop.
std::string getDropIconName(std::string_view colorOrType);

}  // namespace ravelo::Assets
