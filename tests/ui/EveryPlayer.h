#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "Folders.h"
#include "board/actions/FrameSheet.h"
#include "engine/locale/Locale.h"
#include "engine/log/Debug.h"
#include "platform/display/Layer.h"
#include "ui/Reader.h"
#include "ui/ScreenRun.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

// Players speak many languages and hold windows of three shapes. Shows the same to all of them, and each
// must be able to read it. What they see comes on one sheet, frames/NAME.png: a row a language, a column a
// shape.
class EveryPlayer {
 public:
  struct Sight {
    std::string name;
    std::function<void()> show;  // once for each language
    double seconds = 0.5;        // until it has settled
    std::function<void()> hide = &PopupManager::hideAllPopups;
  };

  static constexpr int WIDTHS[] = {480, 640, 780}, HEIGHT = 360;  // 4:3, 16:9 and 19.5:9

  static std::vector<std::string> languages() {
    std::vector<std::string> all;
    for (const auto& [language, text] : Settings::GAME_TOKENS().entries().front().value.entries())
      all.push_back(language);
    return all;
  }
  static void speak(std::string_view language) {
    Settings::setSetting("LANGUAGE", language);
    Locale::init();
  }
  // Of the layer that is looked at: the game's, unless it is told otherwise.
  static void read(const std::string& what, Stage& stage = *Framework::stageStarling()) {
    for (const auto& complaint : Reader::complaintsAbout(stage))
      ADD_FAILURE() << what << ": " << complaint;
  }

  static void look(ScreenRun& game, const std::vector<Sight>& sights,
                   Stage& stage = *Framework::stageStarling()) {
    for (const Sight& sight : sights) {
      FrameSheet sheet(std::size(WIDTHS));
      for (const auto& language : languages()) {
        speak(language);
        sight.show();
        game.seconds(sight.seconds);
        for (const int width : WIDTHS) {
          game.resize(width, HEIGHT);
          game.turns(2);
          sheet.add(game.device->renderer().readPixels());
          read(sight.name + ", " + language + ", " + std::to_string(width), stage);
        }
        sight.hide();
        game.seconds(0.2);
      }
      EXPECT_TRUE(sheet.print().savePng(inBuild("frames/" + sight.name + ".png")));
    }
    EXPECT_EQ(Debug::getAllLog().find("has no button"), std::string::npos) << Debug::getAllLog();
  }
};

}  // namespace ravelo
