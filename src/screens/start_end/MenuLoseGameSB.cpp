#include "screens/start_end/MenuLoseGameSB.h"

#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"

namespace ravelo {

void MenuLoseGameSB::initialize() {
  if (!makeReady()) return;
  showTitle("TXT_TITLE");
  const GameModeBase* mode = GameModelConfig::gameMode();
  const bool isUntouched = mode && mode->type() == LevelType::BATTLE && mode->steps() == 0;
  setText("MISSION_DESC",
          Locale::T("level_failed_description_" + _info->type + (isUntouched ? "_no_move" : "")));
  dressFrame();
  addBoosters();
  onClick("btn_retry", &MenuLoseGameSB::play);
  animationButton(*getDialogElement("btn_retry"));
}

}  // namespace ravelo
