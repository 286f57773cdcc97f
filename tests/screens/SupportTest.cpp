#include <gtest/gtest.h>

#include <string>

#include "account/player/FwUser.h"
#include "base/Base64.h"
#include "base/Json.h"
#include "base/Zlib.h"
#include "engine/events/FwEventType.h"
#include "engine/level/GameModelConfig.h"
#include "engine/log/Debug.h"
#include "match3/LevelFixture.h"
#include "platform/controls/TextInput.h"
#include "platform/input/Keyboard.h"
#include "screens/support/SupportDialogs.h"
#include "ui/ScreenRun.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/input/KeyboardManager.h"
#include "ui/layout/SBButton.h"

namespace ravelo {
namespace {

constexpr const char* KEY = "0123456789abcdef0123456789abcdef";

class SupportTest : public testing::Test, public Lifetime {
 protected:
  SupportTest() {
    ScreenRun::addPacks({"dialogs"});
    Framework::user().setAuthKey(KEY);
    Framework::addEventListener(FwEventType::HTTP_REQUESTED,
                                listener([this](const Event& event) { requests.push(event.data); }));
  }

  ScreenRun run;
  Value requests = Value::list();
};

TEST_F(SupportTest, ALetterBringsWhatIsNeededAndNoKeyTwice) {
  LevelFixture game({"RGRG", "GRGR", "RGRG"});
  GameModelConfig::startLevel(std::move(game.config), game.info).init();
  Debug::log("something strange");

  KeyboardManager::catchKeyboard();
  PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>());
  run.seconds(1);
  const auto dialog = std::static_pointer_cast<MenuSupportSB>(PopupManager::current());
  ASSERT_TRUE(dialog);
  const auto message = dialog->getDialogElement<TextInput>("text_area_message");
  const auto email = dialog->getDialogElement<TextInput>("text_input_email");
  dialog->onDefault();  // nothing is written yet
  EXPECT_EQ(requests.size(), 0u);

  auto& keyboard = run.device->keyboard();
  message->focus();
  keyboard.enterText("My pig is gone.");
  for (const int key : {Key::SPACE, Key::ENTER}) {  // would press the main button
    keyboard.press({.keyCode = key});
    keyboard.release({.keyCode = key});
  }
  keyboard.enterText("Помогите!");
  EXPECT_EQ(requests.size(), 0u);
  email->focus();
  keyboard.enterText("zoë@example.org");
  run.turns(2);
  run.look("support");
  dialog->onDefault();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_FALSE(message->isEditable());

  const std::string letter =
      Zlib::uncompress(*Base64::decode(requests[0]["variables"]["p"].text()), 1 << 20).value_or("");
  const Value report = Json::parse(letter);
  EXPECT_EQ(report["message"], "My pig is gone.\nПомогите!");
  EXPECT_EQ(report["email"], "zoë@example.org");
  EXPECT_NE(report["debug"].toText().find("something strange"), std::string::npos);
  EXPECT_EQ(Json::parse(report["data"].text())["levelsLog"].size(), 1u);
  EXPECT_NE(report["userData"].toText().find("Money - "), std::string::npos);
  EXPECT_EQ(report["ak"], KEY);
  EXPECT_EQ(letter.find(KEY), letter.rfind(KEY));
  GameModelConfig::endLevel();
}

TEST_F(SupportTest, ThePrivacyNoticeCanBeRead) {
  PopupManager::showPopup<MenuGDPRSB>();
  run.seconds(1);
  run.look("gdpr");
  PopupManager::current()->onDefault();
  run.seconds(1);
  EXPECT_FALSE(PopupManager::current());
}

}  // namespace
}  // namespace ravelo
