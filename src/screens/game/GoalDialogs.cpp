#include "screens/game/GoalDialogs.h"

#include <string>
#include <vector>

#include "account/levels/Userlevels.h"
#include "board/view/Assets.h"
#include "engine/core/Framework.h"
#include "engine/level/GameModelConfig.h"
#include "engine/locale/Locale.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/BattleGameMode.h"
#include "match3/modes/CollectorGameMode.h"
#include "match3/turn/EndGameController.h"
#include "match3/turn/Match3Logic.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Quad.h"
#include "platform/display/Touch.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/game/IconGroup.h"
#include "screens/game/TabletOverSB.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double SECONDS_TO_READ = 3;
constexpr double GUEST_SIZE = 110;
constexpr Color HARD_LEVEL = 0x7C09B6;

// "Pigs & Hippos".
std::string teamOf(const std::vector<ItemColor>& colors) {
  std::string team;
  for (const ItemColor color : colors) {
    const std::string animals = Locale::T("animals_" + std::string(traits(color).animalName));
    if (color != ItemColor::NONE && team.find(animals) == std::string::npos)
      team = team.empty() ? animals : Locale::TEx("battle_team", team, animals);
  }
  return team;
}

// Those that the level on the screen wants. None where the goal is something else.
std::vector<std::string> wantedDrops() {
  std::vector<std::string> icons;
  const GameModeBase* mode = GameModelConfig::gameMode();
  if (const auto* collector = dynamic_cast<const CollectorGameMode*>(mode))
    for (const CollectorTargetProgress& target : collector->currentTargets())
      icons.push_back(Assets::getItemIcon(target.name()));
  if (const auto* battle = dynamic_cast<const BattleGameMode*>(mode))
    for (const auto& team : {battle->leftTargets(), battle->rightTargets()})
      for (const ItemColor color : team)
        icons.push_back(Assets::getItemIconByColor(nameOf(color)));
  return icons;
}

// The picture of the level's hero: a wanted drop, a rabbit or a panda. "" for other goals.
std::string heroOf(std::string_view levelType) {
  const auto wanted = wantedDrops();
  if (!wanted.empty()) return wanted.front();
  if (levelType == nameOf(LevelType::GET_STUCK) || levelType == nameOf(LevelType::FIND_HIDDEN))
    return "stuck_idle";  // the rabbit
  return levelType == nameOf(LevelType::CROSS_LINE) ? "panda-idle_00" : "";
}

// Up out of the record and back, for as long as it is seen.
void leap(Node& guest) {
  constexpr double HEIGHT = 46, SECONDS = 0.28;
  frames()
      .tween(guest, SECONDS, Ease::OUT)
      ->to(Property::Y, guest.y() - HEIGHT)
      .repeat(0, true)
      .ownedBy(guest);
}

}  // namespace

void GoalDialog::initialize() {
  sight = 0;  // he has been waiting for it, and a touch closes it at once, too
  keepOpen(TabletOverSB::getInstance().hold());
  dialog()->addEventListener(NodeEvent::TOUCH, listener(&GoalDialog::onTouch));
  dialog()->modalFon()->addEventListener(NodeEvent::TOUCH, listener(&GoalDialog::onTouch));
  frames().delayCall(SECONDS_TO_READ, alive([this] { hide(); }));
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

MenuLevelInfoSB::MenuLevelInfoSB() : GoalDialog("dialog_info_h") {
  soundShow = SoundNames::START_MELODY;
  soundHide = {};
}

void MenuLevelInfoSB::initialize() {
  GoalDialog::initialize();
  describe("target_mod_");
  const auto info = Userlevels::lastLevelInfo();
  if (!info) return;
  setPicture("icon", Assets::getLevelIconNameByType(info->type));
  showIcons(getDialogElement("icon"), wantedDrops());
  const auto* battle = dynamic_cast<const BattleGameMode*>(GameModelConfig::gameMode());
  const auto text = getDialogElement<TextField>("description");
  if (battle && text)
    text->setText(Locale::TEx("battle_teams", teamOf(battle->leftTargets()), teamOf(battle->rightTargets())) +
                  "\n" + text->text());
  if (info->hardLevel) setTexture("vinyl_top", "purple_vinyl_top");
}

void MenuLevelInfoSB::onHideCompleted() {
  const Match3Logic* level = GameModelConfig::isLoaded() ? GameModelConfig::logic() : nullptr;
  if (!level || level->endGame().isGameFinished()) return;  // the player has left it meanwhile
  const auto info = Userlevels::lastLevelInfo();
  SoundManager::play(SoundManager::COLLECTION_MUSIC, SoundNames::musicOfLevels(info ? info->world : 1),
                     {.loop = SoundManager::ENDLESS});
}

void MenuInfoWonSB::initialize() {
  GoalDialog::initialize();
  describe("level_complete_");
  // If the level has a hero, he leaps in the guest's place.
  const auto guest = getDialogElement("guest");
  const auto info = Userlevels::lastLevelInfo();
  const auto hero = heroOf(info ? info->type : "");
  if (!guest || hero.empty()) return;
  const auto animal = std::make_shared<Image>(Framework::assetManager().getTexture(hero));
  animal->alignPivot();
  animal->setScale(GUEST_SIZE / animal->height());
  animal->setPosition(guest->x(), guest->y() - GUEST_SIZE / 2);
  guest->parent()->replaceChild(*guest, animal);
  leap(*animal);
}

}  // namespace ravelo
