#pragma once

#include <functional>
#include <memory>

#include "screens/boosters/BoosterPanels.h"
#include "screens/start_end/LevelDialogs.h"
#include "ui/dialogs/UIContainerSB.h"

namespace ravelo {

struct LevelInfo;

// What the dialogs round a level share: they make the level ready to be played, name it, and leave by one of
// the hub's ways. A hard level wears purple.
class LevelDialogSB : public UIContainerSB {
 protected:
  LevelDialogSB(std::string_view document, int level, const LevelDialogs::Ways& ways,
                StartBoosterPanel::Checked boosters = {});
  ~LevelDialogSB() override;

  // Makes a fresh record, which is played next. False, and the dialog closes, if the game data lack the
  // level.
  bool makeReady();
  void showTitle(std::string_view path);
  void dressFrame();   // of a hard level
  void addBoosters();  // for those who were given some to check
  // Takes the chosen boosters along.
  void leave(const std::function<void()>& way);
  // Lives first, if there are none.
  void play();

  const int _level;
  const LevelDialogs::Ways _ways;
  std::shared_ptr<LevelInfo> _info;

 private:
  const StartBoosterPanel::Checked _checked;
  std::unique_ptr<StartBoosterPanel> _boosters;
};

}  // namespace ravelo
