#include "screens/map/Map.h"

#include <algorithm>
#include <utility>

#include "account/levels/ShownLevel.h"
#include "account/player/FwUser.h"
#include "account/wheel/WheelRules.h"
#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/events/ApplicationEventType.h"
#include "engine/level/LocationList.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "platform/loop/Device.h"
#include "platform/time/FrameClock.h"
#include "screens/map/MapAvatar.h"
#include "screens/map/MapHooks.h"
#include "screens/map/RoadPointSB.h"
#include "screens/map/WorldTile.h"
#include "ui/dialogs/PopupManager.h"

namespace ravelo {

namespace {

constexpr double BELOW_MIDDLE = 120;           // where the level stands that is looked at
constexpr double WALK_TIME = 1.5, REST = 1.5;  // seconds
constexpr double WHEEL_STEP = 50;

struct NextLevel {
  bool isWanted = false;
};

}  // namespace

bool& Map::isNext() {
  return Run::get<NextLevel>().isWanted;
}

// The last win may not have counted.
int Map::nextLevel() {
  const auto& user = Framework::user();
  return std::min(user.LastLevel() + 1, user.Level());
}

Map::Map(int world)
    : ScrollContainer(Settings::SCENE_WIDTH(), Settings::SCENE_HEIGHT()),
      _world(world),
      _tile(addChild(std::make_shared<WorldTile>(world))) {
  Debug::log("MAP CREATED");
  PopupManager::isMovedAvatarOnMapToTarget() = false;
  setWheelStep(WHEEL_STEP);
  Framework::addEventListener(Device::RESIZE, listener(&Map::fit));

  auto& user = Framework::user();
  const int level = user.Level();
  if (user.lastLevelwasWon() && _tile->getRoadPoint(level) && _tile->getRoadPoint(level - 1)) {
    focus(level);
    standAt(level - 1);
    walkTo(level);
  } else {
    const int last = user.LastLevel();
    focus(isNext() && !_tile->getRoadPoint(last) ? nextLevel() : last);
    standAt(level);
    rest();
    ShownLevel::keep();
  }
  user.lastLevelwasWon = false;
  Debug::log("MAP INITIATED");
}

Map::~Map() = default;

void Map::dispose() {
  if (!isDisposed()) {
    PopupManager::isMovedAvatarOnMapToTarget() = false;
    Debug::log("MAP CLEARED");
  }
  ScrollContainer::dispose();
}

std::shared_ptr<RoadPointSB> Map::getRoadPoint(int level) const {
  return _tile->getRoadPoint(level);
}

// In another window the player still looks at the same place.
void Map::fit() {
  const double middle = (position() + height() / 2) / _tile->scale();
  _tile->fit();
  setSize(Settings::SCENE_WIDTH(), Settings::SCENE_HEIGHT());
  scrollTo(middle * _tile->scale() - height() / 2);
}

// A level of another world: the player's own, or the nearest that there is.
void Map::focus(int level) {
  const auto& map = LocationList::getInstance();
  if (!_tile->placeOf(level)) level = Framework::user().Level();
  const int nearest = std::min(std::max(level, map.firstWorldLevel(_world)), map.lastWorldLevel(_world));
  const auto place = _tile->placeOf(nearest);
  if (place) scrollTo(place->y * _tile->scale() - height() / 2 - BELOW_MIDDLE);
}

// Whoever walks on from the first level stood closer to it.
Point Map::spotAt(int level) const {
  const Point place = _tile->placeOf(level).value_or(Point{});
  const bool isBesideFriend = MapAvatar::ofFriendAt(level) != nullptr;
  const bool isFirstStep = level == 1 && Framework::user().Level() > 1;
  return {place.x + (!isBesideFriend ? 40 : isFirstStep ? -110 : -165), place.y - (isFirstStep ? 70 : 80)};
}

void Map::standAt(int level) {
  if (!_tile->placeOf(level)) return;
  const Point spot = spotAt(level);
  _avatar = _tile->addChild(MapAvatar::ofPlayer());
  _avatar->setPosition(spot.x, spot.y);
}

// Nothing may interrupt it.
void Map::walkTo(int level) {
  setTouchable(false);
  PopupManager::isMovedAvatarOnMapToTarget() = true;
  const Point spot = spotAt(level);
  _avatar->hop(WALK_TIME);
  frames()
      .tween(*_avatar, WALK_TIME)
      ->to(Property::X, spot.x)
      .to(Property::Y, spot.y)
      .ownedBy(*this)
      .onComplete(alive([this, level] { arriveAt(level); }));
}

void Map::arriveAt(int level) {
  PopupManager::isMovedAvatarOnMapToTarget() = false;
  Framework::dispatchEventWith(ApplicationEventType::MAP_MOVEMENT_TO_NEW_LEVEL_OVER);
  const auto goOn = [this](bool wantsToPlay) {
    isNext() |= wantsToPlay;
    ShownLevel::keep();
    rest();
  };
  // Without the light round it, which breathes.
  MapHooks::get().explainLevel(level, getRoadPoint(level)->MC(), alive(goOn));
}

// The player looks at the map before anything opens over it.
void Map::rest() {
  setTouchable(false);
  frames().delayCall(REST, alive([this] {
                       setTouchable(true);
                       offerWhatIsNext();
                     }));
}

// A letter or a shop may be open by now. Then the wheel comes another time, and all else waits behind it.
void Map::offerWhatIsNext() {
  const auto& hooks = MapHooks::get();
  const auto& user = Framework::user();
  if (!std::exchange(isNext(), false)) {
    if (!hooks.tryShowWheel()) hooks.showPromo();
    return;
  }
  if (user.Level() == WheelRules::AVAILABLE_FROM_LEVEL && hooks.tryShowWheel()) return;
  if (LocationList::getInstance().validatePlayLevel(user.LastLevel() + 1))
    RoadPointSB::offer(nextLevel());
  else
    hooks.openEndOfRoad();
}

}  // namespace ravelo
