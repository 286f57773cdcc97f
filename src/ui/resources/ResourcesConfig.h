#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ravelo {

// A pack of pictures and documents, and the file below "app:/packs/" that holds it.
struct AssetPack {
  std::string name, file;
  bool isNeeded = true;  // else its screen can do without it
};

// What the screens are made of: which packs they need, which sounds there are.
class ResourcesConfig {
 public:
  using Packs = std::vector<AssetPack>;

  // Packs. Worlds beyond the fourth share the pictures of the second to the fourth in turn.
  static const Packs packUIAssets;
  static const Packs packMainIngame;
  static const Packs packMapAssets;
  static Packs worldAssets(int world);  // none beyond the last world
  static constexpr int WORLDS = 50;
  // What the two screens are made of: see AssetsPacksManager::changeTo.
  static Packs levelPacks(int world);  // with the place of the map that lies behind the board
  static Packs mapPacks(int world);
  // Further pictures of the board, such as those that bring its animals to life. Nobody waits for them: the
  // level begins, and FwEventType::EXTRA_ASSETS_LOADED tells when they have come. None unless
  // content/pictures has a folder "ingame_extra".
  static Packs packExtraIngame();

  // All that content/sounds has: "sounds_sound/click", and "voice_sound/en/hello".
  static const std::set<std::string_view>& sounds();

  // Pictures of friends without a photo.
  static constexpr std::string_view avaMale = "ava_male";
  static constexpr std::string_view avaFemale = "ava_female";
};

}  // namespace ravelo
