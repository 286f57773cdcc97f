/*
 * Lists the names under which a resource may exist, for SBuilder to try in turn.
 */
#include "ui/resources/ResourceManager.h"

#include "engine/settings/Settings.h"

namespace ravelo {

std::vector<std::string> ResourceManager::formsOf(std::string_view name) {
  const std::string own(name), network = own + "_" + Settings::NETWORK(),
                               language = own + Settings::LANGUAGE_SUFFIX(), english = own + "_en";
  std::vector<std::string> forms;
  if (const auto skin = Settings::getSetting("SKIN_MODIFIER", false).toText(); !skin.empty())
    for (const auto& form : {language, network, own, english})
      forms.push_back(form + "_" + skin);
  // For "sale_tag", network "fb" and suffix "_ru": sale_tag_fb, sale_tag_ru, sale_tag,
  // sale_tag_en.
  forms.insert(forms.end(), {network, language, own, english});
  return forms;
}

}  // namespace ravelo
