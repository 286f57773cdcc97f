#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "../../ui/ScreenRun.h"
#include "account/player/FwUser.h"
#include "account/wheel/WheelController.h"
#include "board/actions/FrameSheet.h"
#include "engine/core/CommonVariables.h"
#include "engine/locale/Locale.h"
#include "engine/setup/GameData.h"
#include "platform/display/Container.h"
#include "screens/wheel/WheelDialogSB.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {
namespace {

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

TEST(WheelPicture, IsReadInEveryLanguage) {
  if (!std::filesystem::exists(BINARY_DIR "/packs/map.pack")) GTEST_SKIP() << "the content is not built";
  for (const int width : {960, 1280, 1560}) {
    ScreenRun game(width, 720);
    game.addPacks({"dialogs", "map"});
    GameData::init();
    CommonVariables::initializeVariables();
    game.device->setGameLayerRunning(true);
    FrameSheet sheet(3);
    for (const std::string language : {"en", "ru", "de", "fr", "es", "it", "pt"}) {
      SCOPED_TRACE(language + " " + std::to_string(width));
      Settings::setSetting("LANGUAGE", language);
      Locale::init();
      Value wheel = wheelOf("wheel.json");
      wheel.set("nextStopIsFree", 1);
      tell(wheel);
      PopupManager::showPopup<WheelDialogSB>();
      game.seconds(2);
      const auto look = [&] { sheet.add(game.device->renderer().readPixels().halved()); };
      look();
      EXPECT_EQ(ScreenRun::countMissing(game.device->renderer().readPixels()), 0);
      tell(Value::map({{"nextStopIsFree", 0}, {"next_free_spin_time", 1e12}}));
      game.seconds(1);
      look();
      tell(Value::map(
          {{"wheel_id", 3}, {"wheel_reward", Json::parse(R"({"type": "unlimited_lives", "count": 24})")}}));
      game.seconds(9);
      look();
      PopupManager::hideAllPopups();
      game.seconds(0.3);
    }
    EXPECT_TRUE(sheet.print().savePng(BINARY_DIR "/frames/wheel_" + std::to_string(width) + ".png"));
  }
}

}  // namespace
}  // namespace ravelo
