/*
 * Puts together the lists of asset packs that the level and map screens need for a given world,
 * and the set of known sounds. The lists start as copies of the constant packs, so adding to them
 * leaves the constants as they are.
 */
#include "ui/resources/ResourcesConfig.h"

#include "base/Text.h"
#include "embedded/sounds.h"
#include "engine/core/Run.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

constexpr int DRAWN_WORLDS = 4;  // have pictures of their own; later ones borrow them

}  // namespace

const ResourcesConfig::Packs ResourcesConfig::packUIAssets = {{"dialogs", "dialogs.pack"}};
const ResourcesConfig::Packs ResourcesConfig::packMainIngame = {{"ingame", "ingame.pack"}};
const ResourcesConfig::Packs ResourcesConfig::packMapAssets = {{"map", "map.pack"}};

ResourcesConfig::Packs ResourcesConfig::worldAssets(int world) {
  if (world < 1 || world > WORLDS) return {};
  // Later worlds go round the packs 2 to 4 and skip the first: 5 gives 2 + 3 % 3 = 2, 6 gives 3, 7
  // gives 4, 8 gives 2 again. The pack keeps its own name, "world_5", with the file
  // "world_2.pack".
  const int drawn = world <= DRAWN_WORLDS ? world : 2 + (world - 2) % (DRAWN_WORLDS - 1);
  return {{"world_" + std::to_string(world), "world_" + std::to_string(drawn) + ".pack", false}};
}

// The boards of the first world stand at the evening fair, which is part of the game screen.
ResourcesConfig::Packs ResourcesConfig::levelPacks(int world) {
  auto packs = packUIAssets;
  packs.insert(packs.end(), packMainIngame.begin(), packMainIngame.end());
  const std::string place = "place_" + std::to_string(world);
  if (world >= 2 && world <= DRAWN_WORLDS) packs.push_back({place, place + ".pack", false});
  return packs;
}

ResourcesConfig::Packs ResourcesConfig::mapPacks(int world) {
  auto packs = packUIAssets;
  packs.insert(packs.end(), packMapAssets.begin(), packMapAssets.end());
  for (const AssetPack& pack : worldAssets(world))
    packs.push_back(pack);
  return packs;
}

ResourcesConfig::Packs ResourcesConfig::packExtraIngame() {
  if (!Run::device().files().installed.exists("packs/ingame_extra.pack")) return {};
  return {{"ingame_extra", "ingame_extra.pack", false}};
}

const std::set<std::string_view>& ResourcesConfig::sounds() {
  // Split once, at the first call; later calls return the same set.
  static const auto names = [] {
    const auto lines = Text::split(embedded::sounds, "\n");
    return std::set<std::string_view>(lines.begin(), lines.end());
  }();
  return names;
}

}  // namespace ravelo
