/*
 * Builds one world of the map from its document and then keeps it moving. The constructor loads
 * the packs, builds the picture, measures its "tiles" and goes through the children once, turning
 * them by name into road points, portals and stops. What is locked or playable is asked of
 * LocationList during that pass, so portals and stops don't follow later changes by themselves.
 * From then on each frame tells the scenery which heights of the picture are in view.
 */
#include "screens/map/WorldTile.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>

#include "account/player/FwUser.h"
#include "base/Text.h"
#include "engine/core/Framework.h"
#include "engine/level/LocationList.h"
#include "engine/settings/Settings.h"
#include "platform/controls/Press.h"
#include "platform/display/Image.h"
#include "platform/display/Touch.h"
#include "screens/map/MapHooks.h"
#include "screens/map/RoadPointSB.h"
#include "screens/map/Teleport.h"
#include "screens/map/WorldScenery.h"
#include "ui/assets/AssetsPacksManager.h"
#include "ui/layout/SBuilder.h"
#include "ui/resources/ResourcesConfig.h"

namespace ravelo {

namespace {

constexpr Color HOVER_GLOW = 0xFFFF00;
constexpr double GLOW_WIDTH = 16;

// "road_point_12" is number 12.
int numberOf(std::string_view element) {
  // Without an underscore rfind gives npos, which wraps to 0 when 1 is added, so the whole name is
  // read.
  return Text::leadingInt(element.substr(element.rfind('_') + 1));
}

// Makes a picture something to tap.
void makeTappable(Image& image, std::function<void()> onTap) {
  image.setTouchable(true);
  image.setHandCursor(true);
  image.addEventListener(NodeEvent::TOUCH,
                         image.listener([&image, onTap = std::move(onTap)](const Event& event) {
                           // No touch on the picture means that the pointer has left it, and then
                           // the glow goes too.
                           const Touch* touch = TouchEvent::of(event).touchOn(image);
                           touch && touch->phase == TouchPhase::HOVER ? image.setGlow(HOVER_GLOW, GLOW_WIDTH)
                                                                      : image.clearFilter();
                           if (touch && touch->phase == TouchPhase::ENDED && Press::isOn(image, *touch))
                             onTap();
                         }));
}

void makePortal(Image& image, Teleport::Portal portal) {
  makeTappable(image, [&image, portal] {
    // Once the teleport accepts, further taps are shut out; if it refuses, the portal can be
    // tapped again.
    if (Teleport::useTeleport(portal)) image.setTouchable(false);
  });
}

}  // namespace

WorldTile::WorldTile(int world)
    : _world(world), _firstLevel(LocationList::getInstance().firstWorldLevel(world)) {
  const auto packs = ResourcesConfig::worldAssets(world);
  for (const AssetPack& pack : packs)
    AssetsPacksManager::loadPack(pack.name);
  const std::string file = packs.empty() ? "world_2" : packs.front().file;
  _picture = SBuilder::build(std::string_view(file).substr(0, file.find('.')));
  // Whatever is built must have "tiles": its bounds are read just below and give fit() its scale.
  if (!_picture || !_picture->childNamed("tiles")) _picture = SBuilder::build("world_plain");
  addChild(_picture);
  _tiles = _picture->childNamed("tiles")->bounds();

  // A list of its own, since addRoadPoint replaces and disposes children while the loop runs.
  const auto elements = _picture->children();  // levels take the places of their pictures
  for (const auto& element : elements) {
    // Nothing takes touches at first; makeTappable gives them back to portals and stops.
    element->setTouchable(false);
    const auto image = std::dynamic_pointer_cast<Image>(element);
    if (!image) continue;
    const auto is = [&](std::string_view kind) { return image->name.find(kind) != std::string::npos; };
    if (is("road_point"))
      addRoadPoint(image);
    else if (is("portal_in"))
      addPortalIn(*image);
    else if (is("portal_out"))
      addPortalOut(*image);
    else if (is("stop"))
      addLock(*image);
  }
  _scenery = std::make_unique<WorldScenery>(*_picture);
  addEventListener(NodeEvent::ENTER_FRAME, listener(&WorldTile::onFrame));
  fit();
}

// Stands here because the header only declares WorldScenery, and unique_ptr needs the whole type
// to delete it.
WorldTile::~WorldTile() = default;

void WorldTile::fit() {
  if (_tiles.width > 0) setScale(Settings::SCENE_WIDTH() / _tiles.width);
}

void WorldTile::addRoadPoint(const std::shared_ptr<Image>& image) {
  // Places count from 0: if the world begins with level 41, road_point_7 has place 6 and becomes
  // level 47.
  const int place = numberOf(image->name) - 1;
  if (place < 0 || place >= LocationList::getInstance().levelsInWorld(_world)) return image->dispose();
  const auto point = std::make_shared<RoadPointSB>(_firstLevel + place);
  point->name = image->name;
  point->setPosition(image->x(), image->y());
  _picture->replaceChild(*image, point)->dispose();
  // Pictures may come in any order, so the list grows as far as needed and gaps stay null.
  if (_roadPoints.size() <= std::size_t(place)) _roadPoints.resize(std::size_t(place) + 1);
  _roadPoints[std::size_t(place)] = point;
}

// The way to the next world opens with its first level.
void WorldTile::addPortalIn(Image& image) const {
  const auto& map = LocationList::getInstance();
  const auto* last = map.getLastLocationInWorld(_world);
  image.setVisible(last && !last->lock && map.validatePlayLevel(last->level_to + 1));
  if (!image.isVisible()) return;
  // It may be seen before it can be used: in a world that ends with level 40, the player must have
  // reached 41.
  if (Framework::user().Level() > last->level_to) makePortal(image, Teleport::Portal::IN);
}

void WorldTile::addPortalOut(Image& image) const {
  image.setVisible(LocationList::getInstance().levelsInWorld(_world - 1) > 0);
  makePortal(image, Teleport::Portal::OUT);
}

void WorldTile::addLock(Image& image) const {
  const auto& map = LocationList::getInstance();
  if (map.levelsInWorld(_world) == 0) return;
  // If the world begins with level 41, stop_8 gives 47, and the level it guards is 48.
  const int before = _firstLevel + numberOf(image.name) - 2;  // the last level before it
  const auto locations = map.getLocationInWorld(_world);
  // A locked stretch that ends before this one hides this stop, so the road is closed at the
  // earlier place.
  const bool isClosedEarlier = std::any_of(
      locations.begin(), locations.end(),
      [before](const Location* location) { return location->lock && location->level_to < before; });
  const auto* location = map.getLocationByLevel(before);
  // If no location holds that level, the document decides by whether it shows the stop.
  const bool isClosed = location ? location->lock : image.isVisible();
  image.setVisible(!isClosedEarlier && (isClosed || !map.validatePlayLevel(before + 1)));
  makeTappable(image, [] { MapHooks::get().openEndOfRoad(); });
}

std::shared_ptr<RoadPointSB> WorldTile::getRoadPoint(int level) const {
  // Counted in 64 bits, so that no level, however far off, can overflow the difference.
  const auto place = std::int64_t{level} - _firstLevel;
  return place >= 0 && place < std::ssize(_roadPoints) ? _roadPoints[std::size_t(place)] : nullptr;
}

std::optional<Point> WorldTile::placeOf(int level) const {
  const auto point = getRoadPoint(level);
  return point ? std::optional(Point{point->x(), point->y()}) : std::nullopt;
}

void WorldTile::onFrame(const Event& event) {
  // Turns the scene's edges into the picture's units: at y -500 and scale 2, a scene 720 high
  // shows 250 to 610.
  _scenery->advance(event.data.toNumber(), -y() / scaleY(), (Settings::SCENE_HEIGHT() - y()) / scaleY());
}

}  // namespace ravelo
