#include "ui/resources/ResourceManager.h"

#include "engine/settings/Settings.h"

namespace ravelo {

std::vector<std::string> ResourceManager::formsOf(std::string_view name) {
  const auto network = "_" + Settings::NETWORK();
  const auto skin = Settings::getSetting("SKIN_MODIFIER", false).toText();
  const std::string own(name);
  std::vector<std::string> forms;
  if (!skin.empty()) forms = {own + network + "_" + skin, own + "_" + skin};
  forms.insert(forms.end(), {own + network, own + Settings::LANGUAGE_SUFFIX(), own, own + "_en"});
  return forms;
}

}  // namespace ravelo
