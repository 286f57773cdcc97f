#include <gmock/gmock.h>

#include <map>
#include <memory>
#include <string>

#include "../engine/ServerRun.h"
#include "account/player/FwUser.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/storage/DeviceSettingsManager.h"
#include "platform/display/Image.h"
#include "platform/display/Quad.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Texture.h"
#include "ui/friends/FriendIcon.h"
#include "ui/resources/SourcesManager.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

using Fit = SourcesManager::Fit;

// Beside a static server that has one picture, 200 × 100, under every name but "missing".
struct SourcesTest : ServerRun {
  SourcesTest() {
    begin();
    Bitmap(200, 100).savePng(folder / "picture.png");
    const auto picture = Folder(folder).read("picture.png").value_or("");
    answerWith([picture](const httplib::Request& request, httplib::Response& response) {
      if (request.path.ends_with("missing")) response.status = 404;
      response.set_content(picture, "image/png");
    });
  }
  void begin() {
    run.reset();
    run = std::make_unique<Run>(*device);
    DeviceSettingsManager::init();  // knows the version of what is kept
    Framework::initialize();
    turns(3);
    Settings::setSetting("PROTO", address);
    for (const auto* name : {"STATIC_SERVER_SRC", "STATIC_SERVER_SRC_PATH"})
      Settings::setSetting(name, "");
    Urls::setUrls();
  }
  static std::shared_ptr<Container> placeOf(double width, double height) {
    auto place = std::make_shared<Container>();
    place->addChild(std::make_shared<Quad>(width, height))->name = "stretcher";
    place->addChild(std::make_shared<Quad>(500, 500));
    return place;
  }
  static bool isFilled(const Container& place) { return place.childNamed<Image>("source") != nullptr; }
};

TEST_F(SourcesTest, APhotoFillsPlacesAsTheyWant) {
  const struct {
    Fit fit;
    Rectangle place;
  } cases[] = {
      {Fit::STRETCH, {0, 0, 100, 100}}, {Fit::INSIDE, {0, 25, 100, 50}}, {Fit::COVER, {-50, 0, 200, 100}}};
  std::vector<std::shared_ptr<Container>> places;
  for (const auto& test : cases)
    SourcesManager::loadSource(places.emplace_back(placeOf(100, 100)), address + "mira", {.fit = test.fit});
  ASSERT_TRUE(happens([&] { return isFilled(*places.back()); }));
  for (std::size_t i = 0; i < places.size(); ++i) {
    ASSERT_EQ(places[i]->childCount(), 1);
    EXPECT_EQ(places[i]->childAt(0)->bounds(), cases[i].place);
  }
  const auto late = placeOf(10, 10);
  SourcesManager::loadSource(late, address + "mira", {});
  EXPECT_TRUE(isFilled(*late)) << "it is in memory";
  EXPECT_EQ(allAsked().size(), 1u);

  SourcesManager::loadSource(late, address + "missing", {});
  SourcesManager::loadSource(late, "stub_male", {});
  EXPECT_TRUE(happens([] { return Debug::getAllLog().find("there is no picture") != std::string::npos; }));
  EXPECT_EQ(late->childCount(), 1);
}

TEST_F(SourcesTest, PicturesOfTheServerAreKeptOnTheDevice) {
  const auto place = placeOf(10, 10);
  SourcesManager::addSource(place, "events", "summer.png");
  ASSERT_TRUE(happens([&] { return isFilled(*place); }));
  EXPECT_EQ(allAsked().back().address, "/sources/events/summer.png?v=" + Settings::VERSION_SRC());

  begin();
  const auto before = allAsked().size();
  std::string told;
  struct : Lifetime {
  } ears;
  Framework::addEventListener(FwEventType::SOURCE_LOADED, ears.listener([&](const Event& event) {
    if (event.data["content"].native<Texture>()->width() == 200) told = event.data["code"].toText();
  }));
  SourcesManager::announceSource("banner", "events", "summer.png");
  EXPECT_TRUE(happens([&] { return told == "banner"; }));
  EXPECT_EQ(allAsked().size(), before);
}

TEST_F(SourcesTest, AFriendShowsHisPhotoOnceTheNetworkHasToldOfIt) {
  const auto mira = std::make_shared<FwUser>();
  mira->setExternalID("7|fb");
  const auto icon = std::make_shared<FriendIcon>(mira, 56, 56);
  const auto photo = [&] { return icon->childNamed<Container>("photoHolder"); };
  mira->PhotoSocial = "avatar_bot_1";
  EXPECT_FALSE(photo());
  mira->PhotoSocial = address + "mira";
  ASSERT_TRUE(happens([&] { return isFilled(*photo()); }));
  EXPECT_EQ(icon->width(), 56);
  mira->PhotoSocial = "";
  EXPECT_FALSE(photo());
}

// Builds without files beside them have the sounds of the static server, voices in the player's language.
TEST_F(SourcesTest, SoundsComeFromWhereTheBuildHasThem) {
  const auto addressOf = [this](std::string_view collection, const char* name) {
    const auto before = allAsked().size();
    SoundManager::play(collection, name);
    happens([&] { return allAsked().size() > before; });
    return allAsked().size() > before ? allAsked().back().address : "";
  };
  const auto version = ".mp3?_v=" + Settings::VERSION_SRC() + "&_sv=" + Settings::VERSION_SOUND();
  EXPECT_EQ(addressOf(SoundManager::COLLECTION_SOUNDS, "click"), "/sounds/sounds_sound/click" + version);
  EXPECT_EQ(addressOf(SoundManager::COLLECTION_VOICE, "hello"), "/sounds/voice_sound/en/hello" + version);
  Settings::setSetting("LANGUAGE", "ru");
  EXPECT_EQ(addressOf(SoundManager::COLLECTION_VOICE, "hello"), "/sounds/voice_sound/ru/hello" + version);
  Settings::setSetting("SOUNDS_SERVER", address + "other/");
  EXPECT_EQ(addressOf(SoundManager::COLLECTION_SOUNDS, "move"), "/other/sounds_sound/move" + version);
}

}  // namespace
}  // namespace ravelo
