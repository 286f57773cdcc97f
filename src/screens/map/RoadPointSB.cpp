#include "screens/map/RoadPointSB.h"

#include <algorithm>
#include <string>

#include "account/friends/Friends.h"
#include "account/levels/Userlevels.h"
#include "account/lives/Lives.h"
#include "account/player/FwUser.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/settings/Settings.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Press.h"
#include "platform/display/Image.h"
#include "platform/display/Touch.h"
#include "platform/loop/Device.h"
#include "platform/text/TextField.h"
#include "platform/time/FrameClock.h"
#include "screens/map/MapAvatar.h"
#include "screens/map/MapHooks.h"
#include "screens/settings/ButtonSettingsSB.h"
#include "ui/dialogs/PopupManager.h"
#include "ui/dialogs/ScreenLoader.h"
#include "ui/input/MouseManager.h"
#include "ui/layout/SBButton.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr std::int64_t LONGEST_TAP = 500;  // milliseconds
constexpr double HOVER_SCALE = 1.1;
constexpr Color HOVER_GLOW = 0xFFFF00;
constexpr double GLOW_WIDTH = 16;
constexpr double STAR_TIME = 1, NEW_LEVEL_DELAY = 0.5, BREATH = 0.6, FLASH_TIME = 0.7;  // seconds
constexpr double FRIEND_X = 80, FRIEND_Y = -60;
constexpr double FRIENDS_LATER = 5;  // seconds; the server is still being asked where they stand

}  // namespace

RoadPointSB::State RoadPointSB::stateOf(int level) {
  const auto& user = Framework::user();
  if (level > user.Level()) return State::LOCK;
  if (!user.lastLevelwasWon()) return State::LONG;
  if (level == user.Level()) return State::CAN_PLAY;
  return level == user.Level() - 1 ? State::PASSED : State::LONG;
}

RoadPointSB::RoadPointSB(int level) : UISpriteSB("road_point"), _level(level), _state(stateOf(level)) {
  const auto record = Userlevels::getLevelById(_level);
  const bool isHard = record.hardLevel;
  _base = getDialogElement("road_point_base");
  _button = getDialogElement(isHard ? "road_point_purple_button" : "road_point_red_button");
  getDialogElement(isHard ? "road_point_red_button" : "road_point_purple_button")->removeFromParent(true);
  getDialogElement<TextField>("txt_level")->setText(std::to_string(_level));
  for (int star = 0; star < STARS; ++star) {
    _stars[star] = getDialogElement("road_point_star" + std::to_string(star + 1));
    _starScales[star] = _stars[star]->scale();
  }
  showStars(0);
  addFriend();
  if (Settings::FB_ENABLED() && Friends::lastLevelsFriends().isNone())
    frames().delayCall(FRIENDS_LATER, alive([this] { addFriend(); }));

  setOneTarget(true);
  if (_state == State::LOCK) {
    _button->setSaturation(-1);
    setTouchable(false);
    return;
  }
  setHandCursor(true);
  MouseManager::addDefaultMouseListenersForButton(this, {SBButton::CLICK});
  addEventListener(NodeEvent::TOUCH, listener(&RoadPointSB::onTouch));
  if (_state == State::CAN_PLAY)
    _button->setSaturation(-1);
  else if (_level == Framework::user().Level())
    addLight();

  const int won = record.star;
  const double delay = ScreenLoader::timeToRise();
  if (_state == State::LONG) showStars(won);
  if (_state == State::PASSED)
    frames().delayCall(delay, alive([this, won] { playAnimationCompleteRoad(won); }));
  if (_state == State::CAN_PLAY) frames().delayCall(delay + NEW_LEVEL_DELAY, alive([this] { lightUp(); }));
}

// The level that was just opened gets its colour, and a flash of light goes out from it.
void RoadPointSB::lightUp() {
  _button->setSaturation(0);
  playAnimationCompleteRoad(0);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::MAP_NEW_LEVEL);
  addLight();
  const auto flash = addGlow();
  frames()
      .tween(*flash, FLASH_TIME, Ease::OUT)
      ->from(Property::SCALE, 0.6, 2)
      .from(Property::ALPHA, 1, 0)
      .ownedBy(*flash)
      .onComplete([&flash = *flash] { flash.removeFromParent(true); });
}

// The level that waits for the player breathes in a warm light.
void RoadPointSB::addLight() {
  const auto light = addGlow();
  frames()
      .tween(*light, BREATH, Ease::IN_OUT)
      ->from(Property::SCALE, 0.9, 1.05)
      .repeat(0, true)
      .ownedBy(*light);
}

std::shared_ptr<Image> RoadPointSB::addGlow() {
  const auto glow =
      addChildAt(std::make_shared<Image>(Framework::assetManager().getTexture("road_point_light")), 0);
  glow->alignPivot();
  glow->setTouchable(false);
  return glow;
}

void RoadPointSB::addFriend() {
  const auto face = MapAvatar::ofFriendAt(_level);
  if (!face) return;
  face->name = "friends";
  face->setPosition(FRIEND_X - face->width() / 2, FRIEND_Y);
  addChildAt(face, 0);
}

void RoadPointSB::showStars(int count) {
  for (int star = 0; star < STARS; ++star) {
    _stars[star]->setVisible(star < count);
    _stars[star]->setScale(_starScales[star]);
  }
}

void RoadPointSB::playAnimationCompleteRoad(int star) {
  frames()
      .tween(*_button, STAR_TIME, Ease::IN_BOUNCE)
      ->from(Property::SCALE_X, 1.1, 1)
      .from(Property::SCALE_Y, 0.9, 1);
  showStars(0);
  // In case something has left the music silent.
  if (star <= 0)
    SoundManager::changeCollectionVolumeLevel(SoundManager::COLLECTION_MUSIC,
                                              Framework::user().musicLevel() / 100);
  const int count = std::clamp(star, 0, STARS);
  for (int next = 0; next < count; ++next) {
    _stars[next]->setVisible(true);
    frames()
        .tween(*_stars[next], STAR_TIME, Ease::OUT)
        ->from(Property::SCALE, 0, _starScales[next])
        .delay(next * STAR_TIME);
  }
  if (count > 0)
    frames().delayCall(count * STAR_TIME, alive([this, count] {
                         showStars(count);
                         Framework::dispatchEventWith(ApplicationEventType::ANIMAION_STARS_COMPLETE);
                       }));
}

void RoadPointSB::onTouch(const Event& event) {
  const Touch* touch = TouchEvent::of(event).touchOn(*this);
  const bool isUnderMouse = touch && touch->phase == TouchPhase::HOVER;
  _button->setScale(isUnderMouse ? HOVER_SCALE : 1);
  isUnderMouse ? _base->setGlow(HOVER_GLOW, GLOW_WIDTH) : _base->clearFilter();

  const std::int64_t now = Run::device().clock().milliseconds();
  const std::int64_t pressedAt = _pressedAt;
  if (!touch || touch->phase != TouchPhase::MOVED) _pressedAt = -1;
  if (!touch) return;
  if (touch->phase == TouchPhase::BEGAN) _pressedAt = now;
  const bool isTap = touch->phase == TouchPhase::ENDED && pressedAt >= 0 && now - pressedAt < LONGEST_TAP;
  if (isTap && Press::isOn(*this, *touch)) open();
}

void RoadPointSB::open() {
  ButtonSettingsSB::getInstance().closeMenu();
  dispatchEventWith(SBButton::CLICK);
  if (!PopupManager::isMovedAvatarOnMapToTarget()) offer(_level);
}

void RoadPointSB::offer(int level) {
  const auto& hooks = MapHooks::get();
  Lives::instance().hasLives() ? hooks.openLevel(level) : hooks.openLives();
}

}  // namespace ravelo
