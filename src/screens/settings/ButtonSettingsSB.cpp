/*
 * Runs the settings menu that slides in from the left, with its key left in view while closed.
 * openMenu moves it and keeps _isOpened; when the slide ends, onSlid lets the buttons greet the
 * player or puts them straight. While the board is locked, _isDisabled makes the key and touches
 * beside the menu do nothing. The switches for sound, music and full screen are redrawn by
 * listeners, so they follow changes made elsewhere too.
 */
#include "screens/settings/ButtonSettingsSB.h"

#include <numbers>
#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "base/MathUtils.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/device/CapabilitiesFW.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/locale/Locale.h"
#include "engine/settings/Settings.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/display/Touch.h"
#include "platform/loop/Device.h"
#include "screens/support/SupportDialogs.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/scene/SceneElementStarling.h"
#include "ui/sound/SoundLevels.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double CLOSED_X = -457;                                       // only the key is seen
constexpr double OPEN_TIME = 0.3, CLOSE_TIME = 0.2, GREET_TIME = 0.15;  // seconds
constexpr double HEIGHT = 720;                                          // of the document
constexpr double PALE = 0.7;
constexpr double LONGEST_LOCK = 10;  // seconds
// In radians: from 1.5 to 5 degrees, to either side.
constexpr double LEAST_TILT = std::numbers::pi / 120, MOST_TILT = std::numbers::pi / 36;

// Halfway between 1.6 and 4, for instance, is 2.8.
double between(double least, double most) {
  return least + MathUtils::random() * (most - least);
}

// It nods to the player and then hangs a little askew, each in its own way.
void greet(Node& button) {
  const double tilt = between(LEAST_TILT, MOST_TILT) * (MathUtils::random() < 0.5 ? -1 : 1);
  frames().tween(button, GREET_TIME)->to(Property::SCALE, 1.05).repeat(2, true).ownedBy(button);
  // The tilt waits for the nod, which goes up and back in twice GREET_TIME, 0.3 seconds.
  frames()
      .tween(button, between(1.6, 4), Ease::OUT_ELASTIC)
      ->to(Property::ROTATION, tilt)
      .delay(2 * GREET_TIME)
      .ownedBy(button);
}

}  // namespace

ButtonSettingsSB::ButtonSettingsSB() : UIContainerSB("button_settings_h", MODAL) {
  soundShow = soundHide = "";
  // No time for the dialog's own showing and hiding: openMenu does the slide, with its own times
  // and sounds.
  showTime = hideTime = 0;
}

void ButtonSettingsSB::initialize() {
  const bool isInLevel = GameFacade::model()->state() == GameState::GAME;
  setVisible("layoutGroup|btn_exit", isInLevel);
  setVisible("layoutGroup|btn_fullscreen", CapabilitiesFW::isWEB());  // elsewhere the system decides
  setText("layoutGroup|btn_back|txt_back_to_game",
          Locale::T(isInLevel ? "setting_back_to_level" : "setting_back_to_map"));
  showLevels();
  // Both levels redraw both switches, whoever changes them.
  for (auto* level : {&Framework::user().soundLevel, &Framework::user().musicLevel})
    level->changed.addListener(*this, &ButtonSettingsSB::showLevels);
  showFullScreen();

  onClick("btn_open_settings", [this] { openMenu(!_isOpened); });
  onClick("layoutGroup|btn_back", &ButtonSettingsSB::closeMenu);
  onClick("layoutGroup|btn_support", [this] {
    closeMenu();
    PopupManager::showPopup<MenuSupportSB>(std::make_shared<SupportLetter>());
  });
  // The menu is closed before the level is left.
  onClick("layoutGroup|btn_exit", [this] {
    closeMenu();
    quitLevel();
  });
  // Works on the press, not the click, because changeFullScreen has to be listening before the
  // button is let go.
  onClick("layoutGroup|btn_fullscreen", &ButtonSettingsSB::closeMenu)
      .addEventListener(SBButton::MOUSE_DOWN, listener(&ButtonSettingsSB::changeFullScreen));
  onClick("layoutGroup|soundsGroup|btn_sound", &ButtonSettingsSB::toggleSound);
  onClick("layoutGroup|soundsGroup|btn_music", &ButtonSettingsSB::toggleMusic);

  // Emptied first, so that another initialize() doesn't list the buttons twice.
  _buttons.clear();
  for (const auto* path : {"btn_back", "btn_support", "btn_fullscreen", "btn_exit", "soundsGroup|btn_sound",
                           "soundsGroup|btn_music"})
    _buttons.push_back(getDialogElement(std::string("layoutGroup|") + path));

  stretch();
  // Set directly and not through openMenu, so the menu starts closed without a slide or a sound.
  _isOpened = _isDisabled = false;
  MC()->setX(CLOSED_X);
  dialog()->modalFon()->setVisible(false);
  onTouchBeside([this] {
    if (!_isDisabled) closeMenu();
  });
  Framework::addEventListener(Device::FULL_SCREEN, listener(&ButtonSettingsSB::showFullScreen));
  Framework::addEventListener(FwEventType::BACK_KEY_PRESSED, listener(&ButtonSettingsSB::closeMenu));
  Framework::addEventListener(ApplicationEventType::LOCK_GAME_FIELD_GUI,
                              listener(&ButtonSettingsSB::onBoardLocked));
}

// A move that plays on and on keeps nobody who wants to leave.
void ButtonSettingsSB::onBoardLocked(const Event& event) {
  setDisable(event.data.toFlag());
  // Each message drops the timer of the one before, so the ten seconds count from the latest lock
  // and an unlock leaves no timer behind.
  frames().remove(std::exchange(_unlock, nullptr));
  if (_isDisabled) _unlock = frames().delayCall(LONGEST_LOCK, alive([this] { setDisable(false); }));
}

void ButtonSettingsSB::setDisable(bool disable) {
  // Kept even if the key is missing, since touches beside the menu ask for it.
  _isDisabled = disable;
  const auto key = getDialogElement("btn_open_settings");
  if (!key) return;
  key->setTouchable(!disable);
  key->setAlpha(disable ? PALE : 1);
}

void ButtonSettingsSB::openMenu(bool open) {
  // Asking for the state it is already in does nothing, so closing twice plays no second sound.
  if (!MC() || _isOpened == open) return;
  _isOpened = open;
  if (open) putBoosterAway();
  dialog()->modalFon()->setVisible(open);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS,
                     open ? SoundNames::SETTINGS_OPEN : SoundNames::SETTINGS_CLOSE);
  // A menu turned round halfway must lose its old slide first, or two tweens would pull at the
  // same X.
  frames().removeTweens(*MC());
  frames()
      .tween(*MC(), open ? OPEN_TIME : CLOSE_TIME, open ? Ease::IN : Ease::OUT)
      ->to(Property::X, open ? 0 : CLOSED_X)
      .onComplete(MC()->alive([this] { onSlid(); }));
}

void ButtonSettingsSB::onSlid() {
  // Runs after closing as well: every button is set straight first, and only visible ones in an
  // open menu are tilted anew.
  for (const auto& button : _buttons) {
    frames().removeTweens(*button);
    button->setScale(1);
    button->setRotation(0);
    if (_isOpened && button->isVisible()) greet(*button);
  }
}

void ButtonSettingsSB::onResize() {
  UIContainerSB::onResize();
  stretch();
}

// The scene may be higher than the document: the ground fills it, and its bottom stays where it is.
void ButtonSettingsSB::stretch() {
  const auto ground = getDialogElement("btn_settings_panel");
  // In a scene 800 high 80 are missing: the ground becomes 800 high and starts at -80, so its
  // bottom stays at 720.
  const double missing = Settings::SCENE_HEIGHT() - HEIGHT;
  ground->setHeight(Settings::SCENE_HEIGHT());
  ground->setY(-missing);
}

// A page lets a game fill the screen only while the player lets a button go, wherever that is.
void ButtonSettingsSB::changeFullScreen() {
  closeMenu();
  // Listens on the whole stage, because the menu slides away from under the pointer before it is
  // let go.
  Framework::stageStarling()->addEventListener(NodeEvent::TOUCH, listener(&ButtonSettingsSB::onLetGo));
}

void ButtonSettingsSB::onLetGo(const Event& event) {
  auto& stage = *Framework::stageStarling();
  const Touch* touch = TouchEvent::of(event).touchOn(stage);
  // Moves and holds keep it waiting. An event without a touch on the stage ends the waiting and
  // changes nothing.
  if (touch && touch->phase != TouchPhase::ENDED) return;
  // Removed before the change, so one press switches the screen once.
  stage.removeEventListener(NodeEvent::TOUCH, listener(&ButtonSettingsSB::onLetGo));
  if (touch) Framework::fullscreenModeChange();
}

void ButtonSettingsSB::toggleSound() {
  const auto& user = Framework::user();
  // The old level isn't remembered: 30 goes to 0, and the next tap gives 100. Music is passed on
  // as it is.
  SoundLevels::change(user.soundLevel() > 0 ? 0 : 100, user.musicLevel());
}

void ButtonSettingsSB::toggleMusic() {
  const auto& user = Framework::user();
  SoundLevels::change(user.soundLevel(), user.musicLevel() > 0 ? 0 : 100);
}

void ButtonSettingsSB::showLevels() {
  showSwitch("layoutGroup|soundsGroup|btn_sound", Framework::user().soundLevel() > 0);
  showSwitch("layoutGroup|soundsGroup|btn_music", Framework::user().musicLevel() > 0);
}

void ButtonSettingsSB::showFullScreen() {
  // Asks for the real state instead of counting taps, so it is right even if full screen ended in
  // some other way.
  showSwitch("layoutGroup|btn_fullscreen", Framework::isFullscreen());
}

// Exactly one of the two pictures is set visible, so path must name an element that holds both
// "on" and "off".
void ButtonSettingsSB::showSwitch(const std::string& path, bool isOn) {
  setVisible(path + "|on", isOn);
  setVisible(path + "|off", !isOn);
}

}  // namespace ravelo
