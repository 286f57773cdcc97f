#include <gtest/gtest.h>

#include <string>

#include "account/mail/MessageCenter.h"
#include "account/player/FwUser.h"
#include "account/server/Application.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/GameFacade.h"
#include "engine/events/FwEventType.h"
#include "engine/locale/Locale.h"
#include "engine/setup/GameData.h"
#include "engine/start/Message.h"
#include "platform/controls/ScrollContainer.h"
#include "platform/display/Layer.h"
#include "platform/display/TouchRouter.h"
#include "platform/text/TextField.h"
#include "screens/mail/MapPanelsRightSB.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "ui/EveryPlayer.h"
#include "ui/layout/UISpriteSB.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {
namespace {

// A gift of the game, seven gifts of coins, two lives, a plain message, and three requests.
Value fullInbox() {
  auto inbox = Value::map();
  const auto add = [&](int count, const char* type, const char* currency, int amount,
                       bool isFromGame = false) {
    for (; count > 0; --count) {
      const int id = static_cast<int>(inbox.size()) + 1;
      const auto brings = [&] { return Value::map({{"currency", currency}, {"amount", amount}}); };
      Value values = brings();
      values.set("friends_name", isFromGame ? "t|NAME_OF_GAME" : "t|GUEST");
      inbox.set(std::to_string(id), Value::map({{"id", id},
                                                {"type", type},
                                                {"from", isFromGame ? "game" : std::to_string(id) + "|gst"},
                                                {"actions", brings()},
                                                {"tokensValues", values}}));
    }
  };
  add(1, "gift", "boosters", 1, true);
  add(7, "gift", "coins", 2);
  add(1, "help_response", "life", 1);
  add(1, "gift", "life", 1);
  add(1, "message", "", 0);
  add(1, "help_request", "boosters", 1);
  add(2, "help_request", "life", 1);
  return inbox;
}

TEST(MailPanel, ListsWhatFriendsSendAndAskFor) {
  ScreenRun screen(EveryPlayer::WIDTHS[2], EveryPlayer::HEIGHT);
  screen.device->setGameLayerRunning(true);
  GameData::init();
  CommonVariables::initializeVariables();
  screen.addPacks({"map", "dialogs", "ingame"});
  CommonVariables::UsersMessages().replace(fullInbox());

  auto& panel = MapPanelsRightSB::getInstance();
  panel.show();
  screen.seconds(0.2);
  const auto list = panel.getDialogElement<ScrollContainer>("message_list");
  EXPECT_EQ(panel.getDialogElement<TextField>("btn_message|TEXT_COUNT_MESSAGE")->text(), "13");
  EXPECT_EQ(list->childCount(), 0);

  panel.onDefault();
  screen.seconds(0.5);
  EXPECT_EQ(list->childCount(), 6);

  // With full lives no gift is taken.
  std::string told;
  Message::setDialogs([&](const Message::Content& content, const auto&, const auto&) {
    told = content.message;
    return true;
  });
  Framework::user().Life = CommonVariables::MainApp().MAX_LIVES_COUNT;
  const auto row = std::dynamic_pointer_cast<UISpriteSB>(list->children().front());
  const auto accept = row->getDialogElement("btn_accept")->boundsIn(*Framework::stageStarling());
  for (const auto kind : {PointerInput::Kind::DOWN, PointerInput::Kind::UP}) {
    const auto place = screen.device->gameLayer()->toWindow(accept.center());
    screen.device->touches().push({.kind = kind, .position = place});
    screen.turns(2);
  }
  EXPECT_EQ(told, Locale::T("max_lives_description"));

  // What was answered leaves. Other rows stay as they are, since a finger may be on them.
  const int parts = panel.MC()->childCount();
  CommonVariables::UsersMessages().remove({9, 10});
  screen.turns(1);
  EXPECT_EQ(panel.MC()->childCount(), parts + 1) << "a heart flies to the others";
  EXPECT_EQ(list->childCount(), 6) << "it takes its time";
  screen.seconds(0.6);
  EXPECT_EQ(list->childCount(), 5);
  EXPECT_EQ(panel.MC()->childCount(), parts);
  CommonVariables::UsersMessages().remove({14});
  EXPECT_EQ(list->childCount(), 5) << "one of two requests is left";
  EXPECT_EQ(list->children().front(), row);

  Framework::dispatchEventWith(FwEventType::BACK_KEY_PRESSED);
  screen.seconds(0.5);
  EXPECT_EQ(list->childCount(), 0);

  const auto hint = panel.getDialogElement("txt_empty");
  EXPECT_FALSE(hint->isVisible());
  CommonVariables::UsersMessages().replace(Value::map());
  EXPECT_TRUE(hint->isVisible()) << "what the mail is for";
  CommonVariables::UsersMessages().replace(fullInbox());

  // The key of the settings lies in the shade of the mail, and that of the mail in the settings' shade.
  GameFacade::initialize();
  auto& settings = ButtonSettingsSB::getInstance();
  const auto isBelow = [](const UIContainer& one, const UIContainer& other) {
    const auto& scene = *one.dialog()->parent();
    return scene.indexOf(*one.dialog()) < scene.indexOf(*other.dialog());
  };
  const auto show = [&] {
    panel.show();
    settings.show();
    EXPECT_TRUE(isBelow(panel, settings));
    panel.onDefault();
    EXPECT_TRUE(isBelow(settings, panel));
  };
  show();
  Framework::dispatchEventWith(FwEventType::BACK_KEY_PRESSED);
  EXPECT_TRUE(isBelow(panel, settings));
  const auto hide = [&] {
    panel.hide();
    settings.hide();
  };
  hide();
  const auto showEmpty = [&] {
    CommonVariables::UsersMessages().replace(Value::map());
    show();
  };
  EveryPlayer::look(screen, {{"mail", show, 0.6, hide}, {"mail_empty", showEmpty, 0.6, hide}});
}

}  // namespace
}  // namespace ravelo
