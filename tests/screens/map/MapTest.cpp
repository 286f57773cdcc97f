#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

#include "../../ui/UiTest.h"
#include "account/levels/Userlevels.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "base/MathUtils.h"
#include "base/Text.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/level/LocationList.h"
#include "engine/start/Message.h"
#include "engine/transport/Time.h"
#include "platform/assets/Pack.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "screens/map/Map.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapContainer.h"
#include "screens/map/MapHooks.h"
#include "screens/map/MapLivesPanelSB.h"
#include "screens/map/RoadPointSB.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Kind = PointerInput::Kind;

// Two worlds of three levels each; the map asks its hooks for what lies beyond it.
class MapTest : public UiTest {
 protected:
  struct Letter : UIContainerSB {
    Letter() : UIContainerSB("letter") {}
  };

  MapTest() {
    device->setGameLayerRunning(true);
    addLayout("letter", R"({"children": []})");
    LocationList::getInstance().initList(Json::parse(R"([
        {"id": 1, "idWorlds": 1, "level_from": 1, "level_to": 3},
        {"id": 2, "idWorlds": 2, "level_from": 4, "level_to": 6}])"));
    for (const auto* world : {"world_1", "world_2"})
      install(world);
    auto& hooks = MapHooks::get();
    hooks.openLevel = [this](int level) { told.push_back("level " + std::to_string(level)); };
    hooks.openLives = [this] { told.push_back("lives"); };
    hooks.openEndOfRoad = [this] { told.push_back("end of the road"); };
    hooks.tryShowWheel = [this] {
      if (hasWheel) told.push_back("wheel");
      return hasWheel;
    };
    hooks.showPromo = [this] { told.push_back("promo"); };
    Message::setDialogs([this](const Message::Content& content, const auto&, const auto&) {
      told.push_back(content.message);
      return true;
    });
  }

  void install(const std::string& world, const std::string& document = WORLD) {
    Pack pack;
    pack.documents.push_back({world, Pack::DocumentKind::JSON, document});
    ASSERT_TRUE(packs.write(world + ".pack", pack.write()));
  }

  static FwUser& user() { return Framework::user(); }
  // The player's furthest level was won, and the next one is open.
  static void win(int level, int stars) {
    Userlevels::winLevel(level, 100, stars, 0, 0, 0);
    user().setLastLevel(level);
    user().setLevel(level + 1);
    user().lastLevelwasWon = true;
    user().anotherWorld = LocationList::getInstance().isLevelsInDifferentWorlds(level, level + 1);
  }

  static std::shared_ptr<Node> point(int level) { return MapContainer::getInstance().getRoadPoint(level); }
  // Comes back from a level.
  void show() {
    MapContainer::getInstance().hide();
    MapContainer::getInstance().show();
  }
  std::vector<std::string> news() { return std::exchange(told, {}); }

  static Point placeOf(int level) { return point(level)->toStage({0, 0}); }
  static bool isStarSeen(int level, int star) {
    const auto node = std::dynamic_pointer_cast<RoadPointSB>(point(level))
                          ->getDialogElement("road_point_star" + std::to_string(star));
    return node->isVisible() && node->scale() > 0;
  }
  void send(Kind kind, Point place) {
    device->touches().push({.kind = kind, .position = Run::device().gameLayer()->toWindow(place)});
    turns(1);
  }
  void tap(Point place, double time = 0.1) {
    send(Kind::DOWN, place);
    seconds(time);
    send(Kind::UP, place);
  }

  static constexpr const char* WORLD = R"({"children": [
      {"type": "rectangle", "name": "tiles", "size": [640, 960]},
      {"type": "image", "name": "portal_in", "size": [40, 40], "x": 500, "y": 100},
      {"type": "image", "name": "portal_out", "size": [40, 40], "x": 100, "y": 800},
      {"type": "image", "name": "stop_4", "size": [40, 40], "x": 200, "y": 100},
      {"type": "image", "name": "road_point_3", "size": [40, 40], "x": 300, "y": 300},
      {"type": "image", "name": "road_point_2", "size": [40, 40], "x": 300, "y": 500},
      {"type": "image", "name": "road_point_1", "size": [40, 40], "x": 300, "y": 700}]})";

  const Folder packs{device->files().installed.path() / "packs"};
  std::vector<std::string> told;
  bool hasWheel = false;
};

TEST_F(MapTest, AWinShowsItsStarsAndTheNextLevelOffersItself) {
  show();
  ASSERT_TRUE(happens([] { return point(1) != nullptr; }));
  seconds(1.6);
  EXPECT_THAT(news(), ElementsAre("promo"));

  win(1, 2);
  Map::isNext() = true;
  show();
  EXPECT_TRUE(PopupManager::isMovedAvatarOnMapToTarget());
  tap(placeOf(2));  // nothing interrupts the walk
  seconds(0.5);
  EXPECT_TRUE(isStarSeen(1, 1));
  EXPECT_FALSE(isStarSeen(1, 2));
  seconds(1);
  EXPECT_FALSE(PopupManager::isMovedAvatarOnMapToTarget());
  EXPECT_TRUE(isStarSeen(1, 2));
  EXPECT_FALSE(isStarSeen(1, 3));
  EXPECT_THAT(news(), IsEmpty());
  seconds(2);
  EXPECT_THAT(news(), ElementsAre("level 2"));

  show();  // it was closed, and the player looks again: once is enough
  seconds(2);
  EXPECT_THAT(news(), ElementsAre("promo"));
}

TEST_F(MapTest, WhatOpensAfterALevelDependsOnWhereThePlayerStands) {
  const struct {
    int level, last;
    bool isNext, hasWheel;
    int lives;
    std::string opens;
    bool isReading = false;  // a letter that has come meanwhile
  } cases[] = {
      {3, 1, true, false, 5, "level 2"},         {3, 1, true, false, 0, "lives"},
      {3, 1, true, true, 5, "level 2"},          {3, 1, false, true, 5, "wheel"},
      {6, 6, true, false, 5, "end of the road"}, {2, 2, true, false, 5, "level 2"},
      {3, 1, true, true, 5, "level 2", true},    {3, 1, false, true, 5, "wheel", true},
      {3, 1, false, false, 5, "promo", true},
  };
  for (const auto& [level, last, isNext, wheel, lives, opens, isReading] : cases) {
    SCOPED_TRACE(opens);
    user().setLevel(level);
    user().setLastLevel(last);
    user().currentWorld = LocationList::getInstance().getWorld(last);
    user().LifeTime = static_cast<int>(Time::serverUnixTime());
    user().Life = lives;
    hasWheel = wheel;
    Map::isNext() = isNext;
    show();
    ASSERT_TRUE(happens([last = last] { return point(last) != nullptr; }));
    if (isReading) PopupManager::showPopup<Letter>();
    seconds(1.6);
    EXPECT_EQ(Text::join(news(), ","), opens) << isReading;
    PopupManager::hideAllPopups();
  }
}

TEST_F(MapTest, ATapOpensALevelAndAPressThatScrollsDoesNot) {
  user().setLevel(2);
  show();
  ASSERT_TRUE(happens([] { return point(1) != nullptr; }));
  seconds(1.6);
  news();
  tap(placeOf(2));
  EXPECT_THAT(news(), ElementsAre("level 2"));
  tap(placeOf(2), 0.6);  // too long
  tap(placeOf(3));       // locked
  EXPECT_THAT(news(), IsEmpty());

  const Point before = placeOf(2);
  send(Kind::DOWN, before);
  send(Kind::MOVE, {before.x, before.y - 60});
  send(Kind::UP, {before.x, before.y - 60});
  EXPECT_THAT(news(), IsEmpty());
  EXPECT_LT(placeOf(2).y, before.y - 50);

  device->resize(960, 720);
  turns(1);
  tap(placeOf(1));
  EXPECT_THAT(news(), ElementsAre("level 1"));
}

TEST_F(MapTest, PortalsLeadToWorldsWhosePicturesAreThere) {
  const auto findPortal = [](std::string_view name) {
    return std::dynamic_pointer_cast<Container>(point(user().LastLevel()))->parent()->childNamed(name);
  };
  // Taps it and waits for the new map.
  const auto go = [&](std::string_view name) {
    const auto before = point(user().LastLevel());
    tap(findPortal(name)->toStage({1, 1}));
    EXPECT_TRUE(happens([&] {
      const auto now = point(user().LastLevel());
      return now && now != before;
    }));
    seconds(2);
    return user().currentWorld();
  };
  user().setLevel(3);
  show();
  ASSERT_TRUE(happens([] { return point(3) != nullptr; }));
  seconds(1.6);
  EXPECT_FALSE(findPortal("portal_out")->isVisible());
  EXPECT_FALSE(findPortal("stop_4")->isVisible());
  tap(findPortal("portal_in")->toStage({1, 1}));  // the next world is still closed
  seconds(3);
  EXPECT_EQ(user().currentWorld(), 1);

  user().setLevel(4);
  show();  // that is where the player finds himself
  ASSERT_TRUE(happens([] { return point(4) != nullptr; }));
  seconds(1.6);
  EXPECT_EQ(go("portal_out"), 1);
  ASSERT_TRUE(packs.write("world_2.pack", "torn"));
  news();
  EXPECT_EQ(go("portal_in"), 1);
  EXPECT_THAT(news(), ElementsAre("PICTURES_NOT_LOADED", "promo"));
  install("world_2");
  EXPECT_EQ(go("portal_in"), 2);
  EXPECT_FALSE(AssetsPacksManager::hasPackIsLoaded("world_1"));  // memory holds one world
  EXPECT_EQ(user().LastLevel(), 4);
  EXPECT_TRUE(findPortal("stop_4")->isVisible());  // there is no third world yet
  EXPECT_FALSE(findPortal("portal_in")->isVisible());
  EXPECT_EQ(go("portal_out"), 1);
  EXPECT_EQ(user().LastLevel(), 3);
  EXPECT_EQ(point(4), nullptr);

  // Whoever wants the level after the last one finds it in its world; and so does whoever has won.
  news();
  Map::isNext() = true;
  show();
  ASSERT_TRUE(happens([] { return point(4) != nullptr; }));
  seconds(1.6);
  EXPECT_THAT(news(), ElementsAre("level 4"));
  user().setLastLevel(4);
  EXPECT_EQ(go("portal_out"), 1);
  win(4, 1);
  show();
  ASSERT_TRUE(happens([] { return point(5) != nullptr; }));
  EXPECT_EQ(user().currentWorld(), 2);
}

// "Next" was for a level of the old one.
TEST_F(MapTest, NothingCoversANewWorldUntilThePlayerHasSeenIt) {
  user().setLevel(3);
  show();
  ASSERT_TRUE(happens([] { return point(3) != nullptr; }));
  seconds(1.6);
  news();
  win(3, 2);
  Map::isNext() = true;
  show();
  ASSERT_TRUE(happens([] { return point(4) != nullptr; }));
  EXPECT_EQ(user().LastLevel(), 4);
  seconds(4);
  EXPECT_THAT(news(), ElementsAre("promo"));
}

// He has played on another device, or a win has not counted.
TEST_F(MapTest, FollowsThePlayersProgress) {
  user().setLevel(3);
  show();
  for (const int level : {4, 3}) {
    CommonVariables::MainApp().updateUserFW(Value::map({{"Level", level}}));
    ASSERT_TRUE(happens([level] { return point(level) != nullptr; })) << level;
  }
}

TEST_F(MapTest, AWorldWithoutPicturesCanStillBePlayed) {
  user().setLevel(5);
  user().currentWorld = 2;
  ASSERT_TRUE(packs.remove("world_2.pack"));
  show();
  ASSERT_TRUE(happens([] { return point(5) != nullptr; }));
  seconds(2.5);
  EXPECT_THAT(news(), ElementsAre("PICTURES_NOT_LOADED", "promo"));
  tap(placeOf(5));
  EXPECT_THAT(news(), ElementsAre("level 5"));
  show();  // told once, tried each time
  ASSERT_TRUE(happens([] { return point(5) != nullptr; }));
  seconds(2.5);
  EXPECT_THAT(news(), ElementsAre("promo"));
}

TEST_F(MapTest, ADamagedWorldIsAPlainOne) {
  install("world_1", R"({"children": [{"name": "road_point_1"}]})");
  show();
  ASSERT_TRUE(happens([] { return point(1) != nullptr; }));
  seconds(2);
  news();
  tap(placeOf(1));
  EXPECT_THAT(news(), ElementsAre("level 1"));
}

// Taps, drags, keys and changes of the window, whatever the map and its panels are doing.
TEST_F(MapTest, NothingThatAPlayerDoesBreaksTheMap) {
  GameFacade::initialize();
  auto& lives = MapLivesPanelSB::getInstance();
  auto& coins = MapCoinsPanelSB::getInstance();
  auto& settings = ButtonSettingsSB::getInstance();
  const auto hide = [&] {
    MapContainer::getInstance().hide();
    for (UIContainer* panel : std::initializer_list<UIContainer*>{&lives, &coins, &settings})
      panel->hide();
  };
  const auto open = [&] {
    hide();
    MapContainer::getInstance().show();
    for (UIContainer* panel : std::initializer_list<UIContainer*>{&lives, &coins, &settings})
      panel->show();
  };
  user().setLevel(5);
  user().currentWorld = 2;
  const auto chance = [](int sides) { return MathUtils::rand(0, sides - 1); };
  for (int step = 0; step < 1000; ++step) {
    const Point place{MathUtils::random() * 1280, MathUtils::random() * 720};
    switch (chance(12)) {
      case 0:
        device->resize(700 + chance(900), 400 + chance(600));
        break;
      case 1:
        if (chance(3) == 0) win(MathUtils::rand(1, 5), chance(4));
        Map::isNext() = chance(2);
        open();
        break;
      case 2:
        press(chance(2) ? Key::ENTER : Key::BACK);
        break;
      case 3:
      case 4:
        send(Kind::WHEEL, place);
        break;
      case 5:
        seconds(chance(4));
        break;
      case 6:
        hide();
        turns(chance(3));
        open();
        break;
      case 7:
        send(Kind::DOWN, place);
        send(Kind::MOVE, {place.x, place.y + 200 - chance(400)});
        send(chance(2) ? Kind::UP : Kind::CANCEL, place);
        break;
      default:
        tap(place, 0.05 * chance(3));
        break;
    }
  }
  seconds(10);

  const int level = user().Level();
  user().setLastLevel(level);
  user().currentWorld = user().world();
  Map::isNext() = false;
  PopupManager::hideAllPopups();
  open();
  ASSERT_TRUE(happens([level] { return point(level) != nullptr; }));
  seconds(5);
  news();
  tap(placeOf(level));
  EXPECT_THAT(news(), ElementsAre("level " + std::to_string(level)));
  hide();
  turns(2);
  EXPECT_EQ(SceneStarling::scene().childCount(), 0);
  EXPECT_EQ(Framework::stageStarling()->childCount(), 1);  // the scene itself
}

}  // namespace
}  // namespace ravelo
