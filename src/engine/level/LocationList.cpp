#include "engine/level/LocationList.h"

#include <algorithm>

#include "base/ObjectUtils.h"
#include "engine/core/Run.h"

namespace ravelo {

namespace {

Location readLocation(const Value& record) {
  return {.id = record["id"].toInt(),
          .code = record["code"].toText(),
          .world = record["idWorlds"].toInt(),
          .level_from = record["level_from"].toInt(),
          .level_to = record["level_to"].toInt(),
          .portal_in = record["portal_in"].toFlag(),
          .portal_out = record["portal_out"].toFlag(),
          .lock = record["lock"].toFlag()};
}

}  // namespace

LocationList& LocationList::getInstance() {
  return Run::get<LocationList>();
}

void LocationList::initList(const Value& locations) {
  *this = LocationList();
  for (const Value& record : ObjectUtils::getValues(locations)) {
    const auto location = readLocation(record);
    if (location.lock && location.level_to > 0) {
      _lockAtLevel = std::min(_lockAtLevel, location.level_to);
      _lockAtLocation = std::min(_lockAtLocation, location.id);
    }
    _maxLevel = std::max(_maxLevel, location.level_to);
    _maxLocation = std::max(_maxLocation, location.id);
    _maxWorld = std::max(_maxWorld, location.world);
    _locations.push_back(location);
  }
  // A broken table leaves the game as it is without one: every level can be played.
  if (_maxLevel <= 0) return;
  _lockAtLevel = std::min(_lockAtLevel, _maxLevel);
  _lockAtLocation = std::min(_lockAtLocation, _maxLocation);
}

const Location* LocationList::getLocationByLevel(int level) const {
  const auto found = std::find_if(_locations.begin(), _locations.end(),
                                  [&](const Location& location) { return location.hasLevel(level); });
  return found != _locations.end() ? &*found : nullptr;
}

int LocationList::getLocation(int level) const {
  const auto* location = getLocationByLevel(level);
  return location ? location->id : 0;
}
int LocationList::getWorld(int level) const {
  const auto* location = getLocationByLevel(level);
  return location ? location->world : 0;
}

int LocationList::getLevelRoadPoint(int level) const {
  const int first = firstWorldLevel(getWorld(level));
  return first == NO_LIMIT ? 0 : level - first + 1;
}

bool LocationList::isFirstLevel(int level) const {
  return std::any_of(_locations.begin(), _locations.end(),
                     [&](const Location& location) { return location.level_from == level; });
}
bool LocationList::isLastLevel(int level) const {
  return std::any_of(_locations.begin(), _locations.end(),
                     [&](const Location& location) { return location.level_to == level; });
}

const Location* LocationList::find(int id) const {
  const auto found = std::find_if(_locations.begin(), _locations.end(),
                                  [&](const Location& location) { return location.id == id; });
  return found != _locations.end() ? &*found : nullptr;
}

int LocationList::firstLevel(int location) const {
  const auto* found = find(location);
  return found ? found->level_from : 0;
}
int LocationList::lastLevel(int location) const {
  const auto* found = find(location);
  return found ? found->level_to : 0;
}
int LocationList::getWorldByLoc(int location) const {
  const auto* found = find(location);
  return found ? found->world : -1;
}
int LocationList::getLevelInLocation(int location) const {
  const auto found = std::find_if(_locations.rbegin(), _locations.rend(),
                                  [&](const Location& candidate) { return candidate.id == location; });
  return found != _locations.rend() ? found->level_to - found->level_from + 1 : 0;
}

int LocationList::firstWorldLevel(int world) const {
  int first = NO_LIMIT;
  for (const auto* location : getLocationInWorld(world))
    first = std::min(first, location->level_from);
  return first;
}
int LocationList::lastWorldLevel(int world) const {
  const auto* last = getLastLocationInWorld(world);
  return last ? std::max(last->level_to, 0) : 0;
}
int LocationList::levelsInWorld(int world) const {
  const int first = firstWorldLevel(world);
  return first == NO_LIMIT ? 0 : lastWorldLevel(world) - first + 1;
}

std::vector<const Location*> LocationList::getLocationInWorld(int world) const {
  std::vector<const Location*> found;
  for (const auto& location : _locations)
    if (location.world == world) found.push_back(&location);
  return found;
}

const Location* LocationList::getLastLocationInWorld(int world) const {
  const auto locations = getLocationInWorld(world);
  const auto last = std::max_element(
      locations.begin(), locations.end(),
      [](const Location* left, const Location* right) { return left->level_to < right->level_to; });
  return last != locations.end() ? *last : nullptr;
}

}  // namespace ravelo
