#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <pugixml.hpp>
#include <stdexcept>

#include "embedded/toplayer.h"
#include "platform/assets/AssetManager.h"
#include "platform/assets/Pack.h"
#include "platform/device/TestFolder.h"
#include "platform/files/Files.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/CountingRenderer.h"
#include "platform/loop/Worker.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class AssetManagerTest : public testing::Test {
 protected:
  AssetManagerTest() {
    const Folder installed(files.installed.path());  // the game itself can't write there
    installed.write("packs/top.pack", embedded::toplayer);
    installed.write("packs/short.pack", embedded::toplayer.substr(0, 5000));
    installed.write("packs/empty.pack", "");
    installed.write("packs/zeros.pack", std::string(5000, '\0'));
    installed.write("packs/hollow.pack", Pack().write());
    installed.write("table.json", R"({"lives": 5})");
    installed.write("sparks.pex", "<particleEmitterConfig/>");
    installed.write("broken.json", R"({"lives": )");
    installed.write("broken.png", "\x89PNG\r\n\x1a\nno picture at all");
  }

  void load(AssetManager& manager) {
    manager.load([this] { ++completed; },
                 [this](const std::string& problem, const std::string& asset) {
                   errors.push_back(asset + ": " + problem);
                 },
                 [this](double ratio) { progress.push_back(ratio); });
  }

  void wait(int completions = 1) {
    for (int frame = 0; frame < 1000 && completed < completions; ++frame) {
      notices.waitForErrands();
      notices.deliver();
    }
    ASSERT_EQ(completed, completions);
  }

  TestFolder folder;
  Files files = Files::below(folder.path);
  CountingRenderer renderer;
  Notices notices;
  Worker worker{notices};
  AssetManager assets{renderer, worker, files};
  int completed = 0;
  std::vector<std::string> errors;
  std::vector<double> progress;
};

TEST_F(AssetManagerTest, FindsWhatPacksAndFilesHold) {
  Bitmap photo(40, 20);
  photo.fill(WHITE);
  photo.savePng((files.installed.path() / "photo.png").string());

  for (const auto* address :
       {"app:/packs/top.pack?_pv=p008", "app:/table.json", "app:/sparks.pex", "app:/photo.png"})
    assets.enqueue(address);
  load(assets);
  EXPECT_EQ(completed, 0);
  EXPECT_FALSE(assets.getTexture("panel"));
  wait();
  EXPECT_THAT(errors, ElementsAre());
  EXPECT_TRUE(std::ranges::is_sorted(progress));
  EXPECT_EQ(progress.back(), 1);

  ASSERT_TRUE(assets.getTexture("panel"));
  EXPECT_EQ(assets.getTexture("panel")->width(), 96);
  EXPECT_EQ(assets.getTexture("photo")->height(), 10);
  EXPECT_EQ(assets.getObject("table")["lives"].toInt(), 5);
  EXPECT_TRUE(assets.getXml("sparks")->child("particleEmitterConfig"));
  EXPECT_FALSE(assets.getTexture("Panel"));
  EXPECT_TRUE(assets.getObject("panel").isMissing());

  const auto ribbons = assets.getTextures("ribbon_");
  ASSERT_GT(ribbons.size(), 4u);
  EXPECT_EQ(ribbons.front(), assets.getTexture("ribbon_blue"));
  EXPECT_EQ(ribbons.back(), assets.getTexture("ribbon_red"));
  EXPECT_TRUE(assets.getTextures("ribbon_?").empty());
}

// The map's curtain waits for completion: it comes whatever happens, and what is sound is there.
TEST_F(AssetManagerTest, ReportsWhatFailsAndGoesOn) {
  for (const auto* address :
       {"app:/packs/none.pack", "app:/packs/short.pack", "app:/packs/empty.pack?_pv=p008",
        "app:/packs/zeros.pack", "app:/packs/hollow.pack", "app:/broken.json", "app:/broken.png",
        "app:/../escape.json", "app:/packs/top.pack"})
    assets.enqueue(address);
  load(assets);
  wait();
  EXPECT_THAT(
      errors,
      ElementsAre("app:/packs/none.pack: there is no such file",
                  "app:/packs/short.pack: the pack is cut short",
                  "app:/packs/empty.pack?_pv=p008: this is no pack", "app:/packs/zeros.pack: this is no pack",
                  "app:/packs/hollow.pack: the pack is empty", HasSubstr("'broken' is damaged"),
                  "app:/broken.png: the picture is damaged", "app:/../escape.json: there is no such file"));
  EXPECT_TRUE(assets.getTexture("panel"));
  EXPECT_EQ(assets.addPack("RAVP"), "the pack is cut short");
}

TEST_F(AssetManagerTest, LetsGoOfWhatAPackBrought) {
  const auto memory = [this] { return renderer.statistics().textureBytes; };
  assets.addPack(embedded::toplayer, "top");
  assets.enqueue("app:/packs/top.pack");  // brings the same pictures, which take the place of the others
  load(assets);
  wait();
  const auto full = memory();
  assets.unload("top");
  EXPECT_EQ(memory(), full);
  const auto shown = assets.getTexture("panel");
  ASSERT_TRUE(shown);
  assets.unload("app:/packs/top.pack");
  EXPECT_FALSE(assets.getTexture("panel"));
  EXPECT_LT(memory(), full);
  EXPECT_GT(memory(), 0u);  // something still shows a picture
}

// Memory holds no second copy for a phone that loses its pictures: the file has them, if it is still there.
TEST_F(AssetManagerTest, ReadsLostPicturesAgain) {
  struct Phone : CountingRenderer {
    std::shared_ptr<TextureSource> createTexture(const Bitmap& bitmap, Detail detail, Again again) override {
      pictures.push_back(bitmap);
      agains.push_back(std::move(again));
      return CountingRenderer::createTexture(bitmap, detail);
    }
    bool showsPictures() const override { return true; }
    std::vector<Bitmap> pictures;
    std::vector<Again> agains;
  } phone;
  AssetManager shown(phone, worker, files);
  shown.enqueue("app:/packs/top.pack?_pv=p008");
  load(shown);
  wait();
  ASSERT_FALSE(phone.pictures.empty());
  for (std::size_t i = 0; i < phone.pictures.size(); ++i) {
    const Bitmap &before = phone.pictures[i], after = phone.agains[i]();
    ASSERT_EQ(after.bytes(), before.bytes());
    EXPECT_EQ(std::memcmp(after.pixels(), before.pixels(), before.bytes()), 0);
  }
  for (const auto& damaged : {embedded::toplayer.substr(0, 5000), std::string_view("RAVP")}) {
    Folder(files.installed.path()).write("packs/top.pack", damaged);
    EXPECT_TRUE(phone.agains.back()().isEmpty());
  }
  std::filesystem::remove(files.installed.path() / "packs/top.pack");
  EXPECT_TRUE(phone.agains.back()().isEmpty());
}

TEST_F(AssetManagerTest, LoadsThatOverlapEndTogether) {
  assets.enqueue("app:/packs/top.pack");
  load(assets);
  load(assets);  // nothing new
  assets.enqueue("app:/table.json");
  load(assets);
  wait(3);
  EXPECT_TRUE(assets.getTexture("panel"));
  EXPECT_FALSE(assets.getObject("table").isMissing());

  // A callback may throw, start the next load, or end the manager.
  auto other = std::make_unique<AssetManager>(renderer, worker, files);
  int thrown = 0;
  notices.setGuard(Guard([&](std::exception_ptr) { ++thrown; }));
  other->load([&] { load(assets); }, {}, [](double) { throw std::runtime_error("a fault of the game"); });
  wait(4);
  EXPECT_EQ(thrown, 1);
  other->enqueue("app:/broken.json");
  other->enqueue("app:/table.json");
  other->load({}, [&](const std::string&, const std::string&) {
    other.reset();
    load(assets);
  });
  wait(5);
}

}  // namespace
}  // namespace ravelo
