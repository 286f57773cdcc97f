#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "../../ui/ScreenRun.h"
#include "account/friends/Friends.h"
#include "account/friends/SocialNetwork.h"
#include "account/player/FwUser.h"
#include "engine/setup/GameData.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/display/Layer.h"
#include "platform/display/TouchRouter.h"
#include "screens/friends/FriendPickers.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

TEST(FriendPickers, OfferThoseWhoHaveNotHadTheirTurn) {
  ScreenRun screen;
  screen.device->setGameLayerRunning(true);
  GameData::init();
  ScreenRun::addPacks({"dialogs", "ingame", "map"});
  Settings::setSetting("NETWORK", "fb");
  for (const char* name : {"Zoë", "Ада", "François", "Günther", "Gifted"}) {
    const auto user = std::make_shared<FwUser>();
    user->setExternalID(std::string(name) + "|fb");
    user->FirstName = name;
    user->isApp = true;
    if (name == std::string("Gifted")) user->Gift = 0;
    SocialNetwork::addUser(user->ExternalID(), user);
    SocialNetwork::FriendsIDs().push_back(user->ExternalID());
  }
  Friends::updateFriendsLists();
  Friends::friendsLoaded() = true;

  PopupManager::showPopup<MenuSendLivesSB>();
  screen.seconds(1);
  const auto picker = std::dynamic_pointer_cast<MenuSendLivesSB>(PopupManager::current());
  ASSERT_TRUE(picker);
  const auto friends = picker->getDialogElement<ScrollContainer>("friend_list");
  EXPECT_EQ(friends->childCount(), 2) << "two friends in a row";

  const auto all = picker->getDialogElement("select_all")->boundsIn(*Framework::stageStarling());
  const auto place = screen.device->gameLayer()->toWindow(all.center());
  for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
    screen.device->touches().push({.kind = kind, .position = place});
    screen.turns(2);
  }
  screen.look("friends");
  const auto search = picker->getDialogElement<TextInput>("search|input");
  search->focus();
  search->onText("ÜN");
  screen.turns(2);
  EXPECT_EQ(friends->childCount(), 1);
  EXPECT_TRUE(friends->children().front()->boundsIn(*friends).width < 300) << "one friend alone";
  screen.look("friends_search");
}

}  // namespace
}  // namespace ravelo
