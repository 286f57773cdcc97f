#include "screens/start_end/LevelDialogSB.h"

#include <string>
#include <utility>

#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"
#include "platform/display/Container.h"
#include "screens/game/GameField.h"
#include "screens/shop/Shops.h"

namespace ravelo {

namespace {

constexpr std::pair<const char*, const char*> HARD_FRAME[] = {
    {"title_bg", "title_purple_bg"},
    {"back|border_top_left", "purple_border_top_left"},
    {"back|border_top_right", "purple_border_top_left"},
    {"back|border_bottom_left", "purple_border_bottom_left"},
    {"back|border_bottom_right", "purple_border_bottom_left"},
    {"back|border_left", "purple_border_left"},
    {"back|border_right", "purple_border_left"},
    {"back|border_top", "purple_border_top"},
    {"back|border_bottom", "purple_border_top"},
};

}  // namespace

LevelDialogSB::LevelDialogSB(std::string_view document, int level, const LevelDialogs::Ways& ways,
                             StartBoosterPanel::Checked boosters)
    : UIContainerSB(document, MODAL), _level(level), _ways(ways), _checked(std::move(boosters)) {}

LevelDialogSB::~LevelDialogSB() = default;

bool LevelDialogSB::makeReady() {
  Framework::user().setLastLevel(_level);
  _info = Userlevels::getLevelInfo(_level);
  if (!_info) hide();
  GameField::getInstance().showCharactersIn(keepStill(getDialogElement<Container>("characters")));
  return _info != nullptr;
}

void LevelDialogSB::showTitle(std::string_view path) {
  setText(path, Locale::TEx(_info->hardLevel ? "hard_level_title" : "level_title", _level));
}

void LevelDialogSB::dressFrame() {
  if (!_info->hardLevel) return;
  for (const auto& [element, texture] : HARD_FRAME)
    setTexture(element, texture);
}

void LevelDialogSB::addBoosters() {
  _boosters = std::make_unique<StartBoosterPanel>(getDialogElement<Container>("booster_panel"),
                                                  Shops::showBoosters, _checked);
}

void LevelDialogSB::leave(const std::function<void()>& way) {
  if (_boosters) _info->startBoosters = _boosters->getCheckedBoosters();
  hide();
  way();
}

void LevelDialogSB::play() {
  if (Lives::instance().hasLives()) return leave(_ways.play);
  Shops::showLives();
}

}  // namespace ravelo
