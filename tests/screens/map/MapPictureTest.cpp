#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "../../ui/ScreenRun.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/events/GameState.h"
#include "engine/level/LocationList.h"
#include "engine/setup/GameData.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Layer.h"
#include "platform/display/TouchRouter.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapContainer.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {
namespace {

// How much neighbours differ on the right, beside the menu.
double contrastOf(const Bitmap& frame) {
  double sum = 0;
  for (int y = 0; y < frame.height(); ++y)
    for (int x = frame.width() - 180; x < frame.width() - 1; ++x)
      sum += std::abs(frame.at(x, y)[1] - frame.at(x + 1, y)[1]);
  return sum;
}

// Each world as it is shipped, in windows of three shapes, and the menu over it.
TEST(MapPicture, ShowsAllFourWorlds) {
  const struct {
    int world, width, height;
  } cases[] = {{1, 1280, 720}, {2, 960, 720}, {3, 1560, 720}, {4, 1280, 720}};
  for (const auto& [world, width, height] : cases) {
    const std::string name = "map_" + std::to_string(world);
    SCOPED_TRACE(name);
    ScreenRun screen(width, height);
    screen.device->setGameLayerRunning(true);
    GameData::init();
    GameFacade::initialize();
    if (world == 1) GameFacade::model()->setState(GameState::GAME);  // the menu of levels
    CommonVariables::initializeVariables();
    const auto& map = LocationList::getInstance();
    LocationList::getInstance().initList(CommonVariables::Locations());
    for (const auto* pack : {"map", "dialogs"})
      Framework::assetManager().addPack(
          Folder(BINARY_DIR "/packs").read(std::string(pack) + ".pack").value_or(""));

    auto& user = Framework::user();
    user.setLevel(map.lastWorldLevel(world) - (world == 4 ? 0 : 3));
    user.currentWorld = world;
    for (int level = map.firstWorldLevel(world); level < user.Level(); ++level)
      Userlevels::winLevel(level, 1000, level % 3 + 1, 0, 0, 0);
    MapContainer::getInstance().show();
    MapLivesPanelSB::getInstance().show();
    MapCoinsPanelSB::getInstance().show();
    auto& settings = ButtonSettingsSB::getInstance();
    settings.show();
    for (int turn = 0; turn < 5000 && !MapContainer::getInstance().getRoadPoint(user.Level()); ++turn)
      screen.turns(1);
    screen.seconds(2);
    EXPECT_EQ(screen.countMissing(screen.look(name)), 0);

    const auto key = settings.getDialogElement("btn_open_settings")->boundsIn(*Framework::stageStarling());
    const auto place = screen.device->gameLayer()->toWindow(key.center());
    screen.device->touches().push({.kind = PointerInput::Kind::DOWN, .position = place});
    screen.turns(1);
    screen.device->touches().push({.kind = PointerInput::Kind::UP, .position = place});
    screen.seconds(2);
    EXPECT_EQ(screen.countMissing(screen.look(name + "_menu")), 0);
    if (world != 4) continue;

    SceneStarling::castDo({SceneLayer::PRIMARY, SceneLayer::PRIMARY_OVER}, SceneStarling::BLUR);
    screen.seconds(1);
    const auto& edge = screen.look(name + "_blurred");
    SceneStarling::castUndo();
    screen.seconds(1);
    const auto sharp = screen.device->renderer().readPixels();
    EXPECT_GT(contrastOf(sharp), 1.5 * contrastOf(edge));
  }
}

}  // namespace
}  // namespace ravelo
