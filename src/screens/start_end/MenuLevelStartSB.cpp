#include "screens/start_end/MenuLevelStartSB.h"

#include <string>

#include "account/levels/Userlevels.h"
#include "board/view/Assets.h"
#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"
#include "platform/display/Container.h"
#include "screens/start_end/ScoreList.h"

namespace ravelo {

void MenuLevelStartSB::initialize() {
  if (!makeReady()) return;
  sight = 0;  // he has been waiting since "Next", or has chosen it
  // Dialog and scores stand in the middle together.
  const auto scores = std::make_shared<ScorePanelSB>(*_info);
  scores->setPosition(ScorePanelSB::POS_X, ScorePanelSB::POS_Y);
  MC()->addChildAt(scores, 0);
  MC()->setX(MC()->x() - scores->width() / 2);

  showTitle("TXT_TITLE");
  setText("MISSION_DESC", Locale::T("target_mod_" + _info->type));
  dressFrame();
  setPicture("icon", Assets::getLevelIconNameByType(_info->type));
  const int stars = Userlevels::getLevelById(_level).star;
  for (int star = 1; star <= 3; ++star)
    setVisible("star_" + std::to_string(star), star <= stars);
  addBoosters();
  onClick("btn_play", &MenuLevelStartSB::play);
  animationButton(*getDialogElement("btn_play"));
}

}  // namespace ravelo
