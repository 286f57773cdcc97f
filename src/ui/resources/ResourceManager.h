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
//   sale_tag_ru_winter.svg           for those of them who see the skin
//
// SBuilder takes the first one that there is.
namespace ResourceManager {

// The most fitting comes first. While there is a skin: its form for the language, for the network, for
// everybody, in English; then the same without it, the network's first. The English form serves all languages
// that have none.
std::vector<std::string> formsOf(std::string_view name);

}  // namespace ResourceManager

}  // namespace ravelo
