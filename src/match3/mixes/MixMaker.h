#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "match3/damage/DamageMap.h"
#include "match3/matching/DropsComboData.h"

namespace ravelo {

class ActionStep;
class FieldModel;
class Match3Logic;
struct ActionLists;

// What happens when two drops that mix are swapped.
struct DropMix {
  enum class Effect : std::uint8_t { TRANSFORM, FIREFLY, DESTROY };

  std::string_view name;
  std::array<ObjectType, 2> firstTypes, secondTypes;  // one drop of each list, in either order
  int weight;                                         // as a hint
  Effect effect;
  DamageMapKind damageMap;
  ObjectType transformType = ObjectType::NONE;  // what plain drops become; NONE: they keep their type
  bool timed = false;                           // transformed drops go off one after another
  bool waveDamage = false;                      // ring by ring round the master
  bool doubleDamage = false;
  int fireFlies = 0;
  ObjectType nextType = ObjectType::NONE;  // the master stays as this; NONE: it leaves the board
  bool removeSlave = true;
};

// By MixType: the strongest first.
extern const std::array<DropMix, 17> DROP_MIXES;

inline const DropMix& traits(MixType mix) {
  return DROP_MIXES[static_cast<std::size_t>(mix)];
}
inline std::string_view nameOf(MixType mix) {
  return mix == MixType::NONE ? std::string_view() : traits(mix).name;
}

class MixMaker {
 public:
  explicit MixMaker(Match3Logic& level) : _level(level) {}

  // NONE when the two do not mix.
  static MixType getMix(ObjectType first, ObjectType second);
  // Every mix that the player could make, the strongest first, then by cells.
  static std::vector<DropsBaseData> getAllMixes(const FieldModel& field);
  static bool hasMix(const FieldModel& field);

  // Fires the mix of two drops that have just been swapped. The damage chain has its run set before.
  void makeMix(TriggerDrops drops);

 private:
  void takeAway(ItemModel& drop, ObjectType nextType, ActionStep& step);
  void transformTargets(const DropMix& mix, ActionStep& step, ActionLists& record);
  void launchFireFlies(const DropMix& mix, const ItemModel& master, const ItemModel& slave);
  void destroyInRings(const DropMix& mix, ItemModel& master);

  Match3Logic& _level;
  DamageMap _map;
};

}  // namespace ravelo
