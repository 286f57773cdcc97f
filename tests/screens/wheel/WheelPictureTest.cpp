#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <utility>

#include "../../ui/EveryPlayer.h"
#include "account/wheel/WheelController.h"
#include "base/Json.h"
#include "engine/core/CommonVariables.h"
#include "engine/setup/GameData.h"
#include "engine/start/Message.h"
#include "engine/transport/Time.h"
#include "platform/controls/Button.h"
#include "screens/wheel/WheelDialogSB.h"
#include "ui/dialogs/MessageDialogs.h"

namespace ravelo {
namespace {

// As the local server tells it.
Value wheelOf(const char* file) {
  const Value table = Json::parse(Folder(SOURCE_DIR "/content/data").read(file).value_or(""));
  Value lists = Value::map();
  for (const auto* list : {"free", "buy"}) {
    Value rewards = Value::list();
    for (const Value& sector : table[list].items())
      rewards.push(sector["reward"]);
    lists.set(list, rewards);
  }
  return Value::map({{"active", 1}, {"wheel_price_stop", table["price"]}, {"rewards_list", lists}});
}

void tell(Value wheel) {
  WheelController::instance().setWheelInfo(Value::map({{"wheel", std::move(wheel)}}));
}

TEST(WheelPicture, IsReadByAll) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/map.pack")) GTEST_SKIP() << "the content is not built";
  ScreenRun game(EveryPlayer::WIDTHS[2], EveryPlayer::HEIGHT);
  game.addPacks({"dialogs", "map"});
  GameData::init();
  CommonVariables::initializeVariables();
  MessageDialogs::install();
  game.device->setGameLayerRunning(true);
  tell(wheelOf("wheel.json"));

  const auto open = [&game](bool isFree) {
    tell(Value::map({{"nextStopIsFree", isFree}, {"next_free_spin_time", Time::serverUnixTime() + 86000}}));
    PopupManager::showPopup<WheelDialogSB>();
    ASSERT_TRUE(game.happens([] { return PopupManager::current() != nullptr; }));  // it fetches its pictures
    game.seconds(0.5);
  };
  const auto close = [&game] {
    EXPECT_EQ(ScreenRun::countMissing(game.device->renderer().readPixels()), 0);
    PopupManager::hideAllPopups();
  };
  const auto showRules = [&] {
    open(false);
    const auto dialog = std::dynamic_pointer_cast<WheelDialogSB>(PopupManager::current());
    dialog->getDialogElement("btn_info")->dispatchEventWith(Button::TRIGGERED);
    EXPECT_TRUE(dialog->getDialogElement("info_panel")->isVisible());
  };
  const auto win = [&](const char* reward) {
    return [=] {
      open(false);
      tell(Value::map({{"wheel_id", 3}, {"wheel_reward", Json::parse(reward)}}));
    };
  };
  EveryPlayer::look(game, {{"wheel_free", [&] { open(true); }, 0.5, close},
                           {"wheel_for_coins", [&] { open(false); }, 0.5, close},
                           {"wheel_rules", showRules, 0.5, close},
                           {"wheel_refused", [] { Message::showError("WHEEL_REFUSED"); }}});

  // A prize lies over the sectors, and their own words don't count then.
  Value sectors = Value::list();
  while (sectors.size() < WheelController::SECTORS)
    sectors.push(Json::parse(R"({"type": "booster", "booster_type": "gb_bomb", "count": 1})"));
  tell(Value::map({{"rewards_list", Value::map({{"buy", sectors}})}}));
  EveryPlayer::look(game, {{"wheel_lives", win(R"({"type": "unlimited_lives", "count": 24})"), 6, close},
                           {"wheel_jackpot", win(R"({"type": "jackpot", "money": 500})"), 6, close}});
}

}  // namespace
}  // namespace ravelo
