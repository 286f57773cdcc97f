#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "UiTest.h"
#include "engine/events/FwEventType.h"
#include "engine/start/Message.h"
#include "platform/assets/Pack.h"
#include "platform/display/Stage.h"
#include "platform/graphics/Renderer.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LoadingTest : public UiTest {
 protected:
  auto word(std::string text) {
    return [this, text] { told.push_back(text); };
  }
  std::vector<std::string> news() { return std::exchange(told, {}); }

  struct : Lifetime {
  } ears;
  std::vector<std::string> told;
};

TEST_F(LoadingTest, PacksAlwaysComeToAnEnd) {
  for (const auto type : {FwEventType::ASSETS_PACKS_LOADING_COMPLETE, FwEventType::ASSETS_PACKS_LOADING_ERROR,
                          FwEventType::ASSETS_PACK_LOADING_ERROR, FwEventType::MAIN_APP_SHOW_PRELOADER,
                          FwEventType::MAIN_APP_HIDE_PRELOADER})
    Framework::addEventListener(type, ears.listener([this](const Event& event) {
      told.push_back(std::string(event.type.substr(13)) + " " + event.data["pack"].toText());
    }));
  const Folder packs(device->files().installed.path() / "packs");
  Pack pack;
  pack.documents.push_back({"world_2", Pack::DocumentKind::JSON, "{\"x\": 1}"});
  ASSERT_TRUE(packs.write("world_2.pack", pack.write()));
  pack.atlases = {{1, 1, "no pixels"}, {1, 1, "nor here"}};
  ASSERT_TRUE(packs.write("ingame.pack", pack.write()));

  auto wanted = ResourcesConfig::worldAssets(5);
  wanted.push_back({"map", "map.pack"});        // is missing
  wanted.push_back({"ingame", "ingame.pack"});  // is damaged in two places
  AssetsPacksManager::loadPacks(wanted);
  EXPECT_THAT(news(), ElementsAre("MAIN_APP_SHOW_PRELOADER "));
  EXPECT_FALSE(AssetsPacksManager::checkLoadPack("world_5"));
  EXPECT_TRUE(AssetsPacksManager::checkLoadPack("world_6"));
  news();
  ASSERT_TRUE(happens([this] { return !told.empty(); }));
  EXPECT_THAT(news(), ElementsAre("ASSETS_PACKS_LOADING_ERROR ", "ASSETS_PACK_LOADING_ERROR map",
                                  "ASSETS_PACK_LOADING_ERROR ingame", "ASSETS_PACKS_LOADING_COMPLETE ",
                                  "MAIN_APP_HIDE_PRELOADER "));
  EXPECT_TRUE(AssetsPacksManager::checkLoadPack("world_5"));
  EXPECT_EQ(Framework::assetManager().getObject("world_2")["x"].toInt(), 1);
  EXPECT_FALSE(AssetsPacksManager::checkLoadPack("map"));
  EXPECT_THAT(news(), ElementsAre("ASSETS_PACK_LOADING_ERROR map"));

  AssetsPacksManager::loadPacks(ResourcesConfig::worldAssets(5));
  EXPECT_THAT(news(), ElementsAre("ASSETS_PACKS_LOADING_COMPLETE ", "MAIN_APP_HIDE_PRELOADER "));
}

TEST_F(LoadingTest, NoLevelWaitsForFurtherPicturesOfItsBoard) {
  Framework::addEventListener(FwEventType::EXTRA_ASSETS_LOADED, ears.listener([this](const Event&) {
    told.push_back(Framework::assetManager().getObject("blink").isMissing() ? "none" : "there");
  }));
  AssetsPacksManager::loadExtraPacks();
  EXPECT_THAT(news(), ElementsAre("none"));
  Pack pack;
  pack.documents.push_back({"blink", Pack::DocumentKind::JSON, "{}"});
  ASSERT_TRUE(Folder(device->files().installed.path()).write("packs/ingame_extra.pack", pack.write()));
  AssetsPacksManager::loadExtraPacks();
  EXPECT_THAT(news(), IsEmpty());
  ASSERT_TRUE(happens([this] { return !told.empty(); }));
  EXPECT_THAT(news(), ElementsAre("there"));
}

// A level never begins with half of its pictures.
TEST_F(LoadingTest, AScreenWaitsForItsPacksAndLetsGoOfOthers) {
  const Folder packs(device->files().installed.path() / "packs");
  Pack pack;
  const auto install = [&](const std::string& name) {
    pack.documents = {{name, Pack::DocumentKind::JSON, "{\"x\": 1}"}};
    return packs.write(name + ".pack", pack.write());
  };
  ASSERT_TRUE(install("world_2") && install("dialogs"));
  std::vector<Message::Callback> tryAgain;
  Message::setDialogs([&](const Message::Content&, const Message::Callback& onOk, const Message::Callback&) {
    tryAgain.push_back(onOk);
    return true;
  });

  // The wrong screen has been guessed, and its pictures are missing: nobody is asked about them.
  AssetsPacksManager::loadAhead(ResourcesConfig::mapPacks(2));
  AssetsPacksManager::changeTo(ResourcesConfig::levelPacks(1), word("level"), {"OK", [] {}});
  ASSERT_TRUE(happens([&] { return !tryAgain.empty(); }));
  EXPECT_FALSE(AssetsPacksManager::hasPackIsLoaded("world_2"));
  EXPECT_THAT(news(), IsEmpty());
  ASSERT_TRUE(install("ingame"));
  tryAgain.back()();
  ASSERT_TRUE(happens([&] { return !told.empty(); }));
  EXPECT_THAT(news(), ElementsAre("level"));

  AssetsPacksManager::loadAhead(ResourcesConfig::mapPacks(0));
  ASSERT_TRUE(happens([] { return !AssetsPacksManager::hasPackLoadInProcess("map"); }));
  ASSERT_TRUE(install("map"));
  AssetsPacksManager::changeTo(ResourcesConfig::mapPacks(0), word("map"), {"OK", [] {}});
  ASSERT_TRUE(happens([&] { return !told.empty(); }));
  EXPECT_EQ(tryAgain.size(), 1);
  EXPECT_FALSE(AssetsPacksManager::hasPackIsLoaded("ingame"));
  EXPECT_TRUE(Framework::assetManager().getObject("ingame").isMissing());
  EXPECT_FALSE(Framework::assetManager().getObject("dialogs").isMissing());
  // Two worlds that look alike share their pack.
  AssetsPacksManager::loadPacks(ResourcesConfig::worldAssets(5));
  ASSERT_TRUE(happens([] { return AssetsPacksManager::hasPackIsLoaded("world_5"); }));
  AssetsPacksManager::loadPacks(ResourcesConfig::worldAssets(2));
  EXPECT_TRUE(AssetsPacksManager::hasPackIsLoaded("world_2"));
  AssetsPacksManager::unloadPacks(ResourcesConfig::worldAssets(5));
  EXPECT_FALSE(Framework::assetManager().getObject("world_2").isMissing());
  AssetsPacksManager::unloadPacks(ResourcesConfig::worldAssets(2));
  EXPECT_TRUE(Framework::assetManager().getObject("world_2").isMissing());
}

// Of the 96 MB that textures may take, letters, photos and the tutorial's sheet get the rest.
TEST_F(LoadingTest, EveryScreenFitsIntoMemory) {
  constexpr std::size_t PICTURES = 89u << 20;
  std::vector<ResourcesConfig::Packs> screens;
  for (int world = 1; world <= 4; ++world) {
    screens.push_back(ResourcesConfig::levelPacks(world));
    screens.push_back(ResourcesConfig::mapPacks(world));
  }
  auto& assets = Framework::assetManager();
  for (const auto& packs : screens) {
    for (const AssetPack& pack : packs)
      ASSERT_EQ(assets.addPack(Folder(BINARY_DIR "/packs").read(pack.file).value_or(""), pack.name), "");
    EXPECT_LE(device->renderer().statistics().textureBytes, PICTURES) << packs.back().name;
    for (const AssetPack& pack : packs)
      assets.unload(pack.name);
  }
}

TEST_F(LoadingTest, TheCurtainStaysUntilAllHaveLetItGo) {
  const auto& stage = *Framework::stageStarling();
  const auto curtains = [&, before = stage.childCount()] { return stage.childCount() - before; };
  ScreenLoader::hide();  // nobody holds it: nothing to let go of
  ScreenLoader::show([this] {
    told.push_back("first");
    ScreenLoader::hide();
  });
  ScreenLoader::show(word("second"), word("covered"));
  EXPECT_EQ(curtains(), 1);
  seconds(0.4);
  EXPECT_THAT(news(), IsEmpty());
  seconds(1.5);
  EXPECT_THAT(news(), ElementsAre("covered"));
  seconds(0.3);
  EXPECT_THAT(news(), ElementsAre("first", "second"));
  ScreenLoader::show(word("third"));
  EXPECT_THAT(news(), ElementsAre("third"));
  ScreenLoader::hide();
  seconds(1);
  EXPECT_EQ(curtains(), 1);

  ScreenLoader::hide();
  seconds(0.3);
  const auto picture =
      elementOf(std::dynamic_pointer_cast<Container>(stage.childAt(stage.childCount() - 1)), "stage");
  EXPECT_LT(picture->alpha(), 1);
  ScreenLoader::show(word("fourth"));  // it is rising already
  EXPECT_THAT(news(), ElementsAre("fourth"));
  seconds(1);
  EXPECT_EQ(picture->alpha(), 1);
  ScreenLoader::hide();
  seconds(0.6);
  EXPECT_EQ(curtains(), 0);
}

}  // namespace
}  // namespace ravelo
