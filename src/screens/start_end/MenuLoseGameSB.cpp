#include "screens/start_end/MenuLoseGameSB.h"

#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"

namespace ravelo {

void MenuLoseGameSB::initialize() {
  if (!makeReady()) return;
  showTitle("TXT_TITLE");
  setText("MISSION_DESC", Locale::T("level_failed_description_" + _info->type));
  dressFrame();
  addBoosters();
  onClick("btn_retry", &MenuLoseGameSB::play);
  breathe("btn_retry");
}

}  // namespace ravelo
