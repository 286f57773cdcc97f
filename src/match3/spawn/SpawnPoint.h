#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "match3/board/Direction.h"
#include "match3/board/FieldCoord.h"
#include "match3/catalogue/ItemColor.h"
#include "match3/catalogue/ObjectType.h"

namespace ravelo {

struct ReelItem;
struct SpawnPointData;
class WeightedColorGenerator;

// The kinds of drops that a spawn point may make, and which of them are switched off for now. A point
// without a list makes everything, always. A kind listed twice needs two switches.
class SpawnPointAmmunitionPack {
 public:
  explicit SpawnPointAmmunitionPack(std::span<const ObjectType> types);  // empty: everything

  bool hasActiveAmmunition() const;
  bool hasActiveAmmunitionOfType(ObjectType type) const { return _everything || _active[place(type)]; }
  bool hasInactiveAmmunitionOfType(ObjectType type) const { return !_everything && _inactive[place(type)]; }
  void activateAmmunition(ObjectType type);
  void deactivateAmmunition(ObjectType type);

 private:
  // Only root kinds are asked for, and they come first among all types.
  static constexpr std::size_t KINDS = static_cast<std::size_t>(ObjectType::STUCK) + 1;
  static std::size_t place(ObjectType type) {
    const auto index = static_cast<std::size_t>(type);
    return index < KINDS ? index : 0;
  }

  std::array<std::uint8_t, KINDS> _active{}, _inactive{};
  bool _everything;
};

// A source of new drops, attached to one cell. It works while its side agrees with the way in which drops
// fall there, and while it has something to make.
class SpawnPoint {
 public:
  SpawnPoint(const SpawnPointData& data, WeightedColorGenerator& colors);

  const FieldCoord& getCoordinate() const { return _coordinate; }
  const Normal& getNormal() const { return _normal; }

  bool isActive() const { return _active && ammunition.hasActiveAmmunition(); }
  void activate() { _active = true; }
  void deactivate() { _active = false; }
  bool canSpawnItemOfType(ObjectType type) const { return ammunition.hasActiveAmmunitionOfType(type); }

  // One of the point's colours that is not the excluded one, drawn up to 100 times. When none comes out: the
  // first listed colour, else the first colour of the level, so that every new drop has one.
  ItemColor getRandomColor(ItemColor excluded) const;
  void giveAllColors() { _colors.clear(); }
  // The next of the drops that come before all others; none once they are through.
  const ReelItem* takeFromReel();

  SpawnPointAmmunitionPack ammunition;

 private:
  FieldCoord _coordinate;
  Normal _normal;
  std::vector<ItemColor> _colors;   // empty: all
  std::span<const ReelItem> _reel;  // of the level's description
  WeightedColorGenerator* _generator;
  bool _active = false;
};

}  // namespace ravelo
