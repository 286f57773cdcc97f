#include "ScreenRun.h"
#include "engine/settings/Settings.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/text/TextField.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/scene/SceneStarling.h"

namespace ravelo {
namespace {

struct Note : UIContainerSB {
  static Note& getInstance() { return instanceOf<Note>(); }
  explicit Note(Key key) : UIContainerSB(key, "MenuMessageOkSB", "MobileDialogs_SystemDialog", MODAL) {}
  void initialize() override {
    UIContainerSB::initialize();
    MC()->setPivot(0, 0);
    getDialogElement<TextField>("title")->setText(dialogData.title);
    getDialogElement<TextField>("message")->setText(dialogData.message);
  }
};

TEST(Picture, ADialogDarkensTheSceneAndACurtainHidesAll) {
  ScreenRun screen;
  screen.device->setGameLayerRunning(true);
  const auto ground = std::make_shared<Quad>(Settings::SCENE_WIDTH(), Settings::SCENE_HEIGHT(), 0x8060A0);
  SceneStarling::scene().addChildAt(ground, 0);

  Note::getInstance().dialogData = {.title = "Well done!", .message = "Every animal has found its friends."};
  Note::getInstance().show();
  screen.turns(2);
  const auto open = screen.look("dialog");
  EXPECT_EQ(open.colorAt(5, 5), 0x403050u);
  EXPECT_EQ(open.colorAt(1275, 715), 0x403050u);
  EXPECT_NE(open.colorAt(640, 100), 0x403050u);

  ScreenLoader::show();
  screen.seconds(1);
  const auto hidden = screen.look("curtain");
  const Color corner = hidden.colorAt(5, 5);
  EXPECT_TRUE(corner == 0x4D8DD0 || corner == 0xF98A4A) << std::hex << corner;
  EXPECT_EQ(hidden.colorAt(640, 100), corner);
}

}  // namespace
}  // namespace ravelo
