#pragma once

#include <limits>
#include <string>
#include <vector>

#include "base/Value.h"

namespace ravelo {

// A stretch of levels on the map.
struct Location {
  int id = 0;
  std::string code;
  int world = 0;
  int level_from = 0, level_to = 0;
  bool portal_in = false, portal_out = false;
  bool lock = false;  // the levels after it can't be played

  bool hasLevel(int level) const { return level_from <= level && level <= level_to; }
};

// The map: levels lie in locations, locations in worlds. Where two locations hold a level, the first counts.
class LocationList {
 public:
  static constexpr int NO_LIMIT = std::numeric_limits<int>::max();

  static LocationList& getInstance();
  void initList(const Value& locations);

  const std::vector<Location>& locations() const { return _locations; }
  int maxLevel() const { return _maxLevel; }
  int maxLocation() const { return _maxLocation; }
  int maxWorld() const { return _maxWorld; }
  // The last ones that can be played. Without a map there is no limit.
  int lockAtLevel() const { return _lockAtLevel; }
  int lockAtLocation() const { return _lockAtLocation; }
  bool validatePlayLevel(int level) const { return level <= _lockAtLevel; }

  // Of a level.
  const Location* getLocationByLevel(int level) const;  // none if no location holds it
  int getLocation(int level) const;                     // 0 for none, as below
  int getWorld(int level) const;
  int getLevelRoadPoint(int level) const;  // its place in its world, from 1
  bool isFirstLevel(int level) const;      // of a location
  bool isLastLevel(int level) const;
  bool isLevelsInDifferentWorlds(int level, int other) const { return getWorld(level) != getWorld(other); }

  // Of a location.
  int firstLevel(int location) const;
  int lastLevel(int location) const;
  int getWorldByLoc(int location) const;  // -1 for none
  int getLevelInLocation(int location) const;

  // Of a world.
  int firstWorldLevel(int world) const;  // NO_LIMIT for none
  int lastWorldLevel(int world) const;
  int levelsInWorld(int world) const;
  std::vector<const Location*> getLocationInWorld(int world) const;
  const Location* getLastLocationInWorld(int world) const;

 private:
  const Location* find(int location) const;

  std::vector<Location> _locations;
  int _maxLevel = 0, _maxLocation = 0, _maxWorld = 0;
  int _lockAtLevel = NO_LIMIT, _lockAtLocation = NO_LIMIT;
};

}  // namespace ravelo
