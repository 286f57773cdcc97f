#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// Every layout document, figure and picture that a screen names can have forms for some players. A designer
// adds one by its name alone:
//
//   dialog_shop_lives_fb.json        for players of the network "fb"
//   dialog_shop_lives_winter.json    while the setting "SKIN_MODIFIER" is "winter"
//   sale_tag_ru.svg                  for those who read Russian
//
// SBuilder takes the first one that there is.
namespace ResourceManager {

// The most fitting comes first: for network and skin, for the skin, the network, the language; then the name
// itself, and last the English form, which serves all languages without one.
std::vector<std::string> formsOf(std::string_view name);

}  // namespace ResourceManager

}  // namespace ravelo
