#include "screens/game/GoalDialogs.h"

#include <string>

#include "account/levels/Userlevels.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/Touch.h"
#include "platform/text/TextField.h"
#include "screens/game/TabletOverSB.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {

namespace {

constexpr double SECONDS_TO_READ = 3;
constexpr Color HARD_LEVEL = 0x7C09B6;

}  // namespace

void GoalDialog::initialize() {
  TabletOverSB::getInstance().light();
  dialog()->addEventListener(NodeEvent::TOUCH, listener(&GoalDialog::onTouch));
  dialog()->modalFon()->addEventListener(NodeEvent::TOUCH, listener(&GoalDialog::onTouch));
  Framework::fStarling()->clock().delayCall(SECONDS_TO_READ, alive([this] { hide(); }));
}

void GoalDialog::onHide() {
  TabletOverSB::getInstance().dim();
}

void GoalDialog::onTouch(const Event& event) {
  if (TouchEvent::of(event).touchOn(*dialog(), TouchPhase::BEGAN)) hide();
}

void GoalDialog::describe(std::string_view tokenBeginning) {
  const auto info = Userlevels::lastLevelInfo();
  const auto text = getDialogElement<TextField>("description");
  if (!info || !text) return;
  Locale::applyText(*text, Locale::T(std::string(tokenBeginning) + info->type));
  if (!info->hardLevel) return;
  text->setColor(HARD_LEVEL);
  setTexture("back|border_top", "small_purple_border_top");
  setTexture("back|border_bottom", "small_purple_border_top");
}

void GoalDialog::setTexture(std::string_view element, std::string_view texture) {
  const auto image = getDialogElement<Image>(element);
  if (!image || texture.empty()) return;
  image->setTextureKeepSize(Framework::assetManager().getTexture(texture));
  image->alignPivot();
}

MenuLevelInfoSB::MenuLevelInfoSB() : GoalDialog("dialog_info_h") {
  soundShow = SoundNames::START_MELODY;
  soundHide = {};
}

void MenuLevelInfoSB::initialize() {
  GoalDialog::initialize();
  describe("target_mod_");
  const auto info = Userlevels::lastLevelInfo();
  if (!info) return;
  setTexture("icon", Assets::getLevelIconNameByType(info->type));
  if (info->hardLevel) setTexture("vinyl_top", "purple_vinyl_top");
}

void MenuLevelInfoSB::onHideCompleted() {
  if (!GameModelConfig::isLoaded()) return;  // the player has left the level meanwhile
  SoundManager::play(SoundManager::COLLECTION_MUSIC, SoundNames::MUSIC_IN_GAME,
                     {.loop = SoundManager::ENDLESS});
}

void MenuInfoWonSB::initialize() {
  GoalDialog::initialize();
  describe("level_complete_");
}

}  // namespace ravelo
