#include <httplib.h>
#undef REFUSED  // a macro of the system's resolver

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <thread>
#include <utility>

#include "../../ui/ScreenRun.h"
#include "account/friends/Friends.h"
#include "account/friends/SNProcessor.h"
#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/level/LocationList.h"
#include "engine/setup/GameData.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "screens/map/MapContainer.h"
#include "ui/layout/SBuilder.h"

namespace ravelo {
namespace {

constexpr Color PHOTO = 0x20c0a0;

// A network that knows one face, as a page of the web.
struct PhotoServer {
  PhotoServer() {
    Bitmap photo(160, 120);
    photo.fill(PHOTO);
    photo.savePng(BINARY_DIR "/frames/device/photo.png");
    server.Get(".*", [](const httplib::Request&, httplib::Response& response) {
      response.set_content(Folder(BINARY_DIR "/frames/device").read("photo.png").value_or(""), "image/png");
    });
    server.set_keep_alive_max_count(1);
    address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/mira";
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running())
      std::this_thread::yield();
  }
  ~PhotoServer() {
    server.stop();
    thread.join();
  }
  httplib::Server server;
  std::string address;
  std::thread thread;
};

TEST(FriendPhotos, AFriendIsSeenOnTheMap) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/map.pack")) GTEST_SKIP() << "the content is not built";
  ScreenRun screen;
  const PhotoServer network;
  screen.device->setGameLayerRunning(true);
  GameData::init();
  GameFacade::initialize();
  CommonVariables::initializeVariables();
  LocationList::getInstance().initList(CommonVariables::Locations());
  ScreenRun::addPacks({"map", "dialogs"});
  Settings::setSetting("NETWORK", "fb");
  Framework::user().setLevel(6);
  Friends::lastLevelsFriends() = Value::map({{"4", "77|fb"}});

  // The game server has told where the friend stands; who he is comes from the network.
  MapContainer::getInstance().show();
  ASSERT_TRUE(screen.happens([] { return MapContainer::getInstance().getRoadPoint(4) != nullptr; }));
  const auto mira = SocialNetwork::getUser("77|fb");
  ASSERT_TRUE(mira);
  mira->FirstName = "Mira";
  mira->PhotoSocial = network.address;
  const auto point = std::dynamic_pointer_cast<Container>(MapContainer::getInstance().getRoadPoint(4));
  const auto face = point->childNamed("friends");
  ASSERT_TRUE(face);
  const auto place =
      screen.device->gameLayer()->toWindow(face->boundsIn(*Framework::stageStarling()).center());
  EXPECT_TRUE(screen.happens([&] {
    const auto frame = screen.device->renderer().readPixels();
    return frame.colorAt(static_cast<int>(place.x), static_cast<int>(place.y)) == PHOTO;
  }));
  screen.look("friend_on_map");
}

}  // namespace
}  // namespace ravelo
