#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "match3/damage/DamageMapKind.h"

namespace ravelo {

class SeededRand;

// Everything that can lie on a board: drops, then blockers stage by stage (weakest first), then the names
// of whole families. Levels, records and textures spell the names; the rules compare these.
enum class ObjectType : std::uint8_t {
  NONE,
  // Drops.
  DEFAULT,
  HORIZONTAL,
  VERTICAL,
  BOMB,
  FLY,
  PAINT,
  CONTAINER,
  COLOR_BOMB,
  STONE,
  BUBBLE,
  STUCK,
  CHARGED_BOMB,
  CHARGED_BIG_BOMB,
  TIMED_DEFAULT,
  TIMED_HORIZONTAL,
  TIMED_VERTICAL,
  TIMED_BOMB,
  TIMED_FLY,
  TIMED_PAINT,
  TIMED_CONTAINER,
  TIMED_COLOR_BOMB,
  STRIPE,  // stands for a stripe of either direction until one is drawn; never on a board
  // Blockers.
  BLACK_STORM,
  WHITE_STORM_1,
  WHITE_STORM_2,
  CLOUD_1,
  CLOUD_2,
  CLOUD_3,
  CLOUD_4,
  CLOUD_5,
  CLOUD_6,
  ICE_BLOCK_1,
  ICE_BLOCK_2,
  ICE_BLOCK_3,
  ICE_BLOCK_4,
  ICE_BLOCK_5,
  ICE_BLOCK_6,
  SAND_1,
  SAND_2,
  SAND_3,
  SAND_4,
  SAND_5,
  SAND_6,
  COLLECTOR_1,
  COLLECTOR_2,
  COLLECTOR_3,
  COLLECTOR_4,
  COLLECTOR_5,
  COLLECTOR_6,
  COLLECTOR_7,
  COLLECTOR_8,
  ANTI_MOVE,
  VINE_1,
  VINE_2,
  DUST,
  ICE_1,
  ICE_2,
  HIDDEN_FLY_1x2,
  HIDDEN_FLY_2x1,
  HIDDEN_FLY_2x4,
  HIDDEN_FLY_4x2,
  HIDDEN_FLY_3x6,
  HIDDEN_FLY_6x3,
  HIDDEN_TARGET_1x2,
  HIDDEN_TARGET_2x4,
  HIDDEN_TARGET_3x6,
  HIDDEN_TARGET_2x1,
  HIDDEN_TARGET_4x2,
  HIDDEN_TARGET_6x3,
  // Families whose members carry longer names.
  WHITE_STORM,
  CLOUD,
  ICE_BLOCK,
  SAND,
  COLLECTOR,
  ICE,
  HIDDEN_FLY,
  HIDDEN_TARGET,
  COUNT
};

// All that the rules ask of a kind of object. What a single object adds is its place, lives and colour.
struct ObjectTraits {
  std::string_view name;
  int code = 0;                                    // in tile maps; 0 where no code places it
  ObjectType rootType = ObjectType::NONE;          // its family: views and goals go by it
  ObjectType nextType = ObjectType::NONE;          // what a hit that takes a life leaves; NONE: nothing
  ObjectType timedTwin = ObjectType::NONE;         // the same drop with a countdown
  DamageMapKind damage = DamageMapKind::ACTIVATE;  // what its own hit reaches
  int score = 0;
  std::int8_t lives = 1;
  std::int8_t zLayer = 0;  // the higher lies on top; drops lie at 30
  std::int8_t width = 1, height = 1;

  bool isDrop = false;
  bool isBlocker = false;
  bool rootKind = false;  // spawn points and schedules may ask for it by name

  bool destructible = true;             // damage can take it as a target, and matches can use it
  bool shield = false;                  // damage stops here and spares what lies below
  bool stripeShield = false;            // a stripe's line ends at its cell
  bool destroyFromDoubleDamage = true;  // a double hit takes all its lives
  bool collect = false;                 // the game mode records its end instead of a destroy record
  bool splashMaker = false;             // destroyed, it hits the splash takers beside it
  bool splashTaker = false;             // a locker answers for the object below it: see isSplashTaker
  bool matchingSplashMaker = false;     // matched, it hits the matching splash takers beside it
  bool matchingSplashTaker = false;

  // Drops.
  bool colored = false;    // has a colour that can be matched
  bool simple = false;     // a plain drop: shuffles move it, specials replace it
  bool activated = false;  // a special that fires when hit
  bool charged = false;    // a bomb that waits for its second blast
  bool timed = false;      // counts down and goes off by itself
  bool floating = false;   // a bubble: saved at the save lines
  bool stuck = false;      // collected as soon as nothing lies over it

  // Blockers.
  bool blocker = false;   // on top, it closes its cell
  bool antiMove = false;  // on top, it holds the drop in its place
};

constexpr std::size_t OBJECT_TYPE_COUNT = static_cast<std::size_t>(ObjectType::COUNT);
extern const std::array<ObjectTraits, OBJECT_TYPE_COUNT> OBJECT_TRAITS;

inline const ObjectTraits& traits(ObjectType type) {
  return OBJECT_TRAITS[static_cast<std::size_t>(type)];
}
inline std::string_view nameOf(ObjectType type) {
  return traits(type).name;
}

// Any object by its name, families included; NONE for a name that nothing has.
ObjectType objectTypeByName(std::string_view name);

// The drops as levels know them.
namespace ItemType {
ObjectType getTypeByName(std::string_view name);  // what a tile map may place
ObjectType getTypeByCode(int code);               // likewise
inline bool isColored(ObjectType type) {
  return traits(type).isDrop && traits(type).colored;
}
inline bool isStriped(ObjectType type) {
  return type == ObjectType::HORIZONTAL || type == ObjectType::VERTICAL;
}
// STRIPE becomes a stripe of a drawn direction; any other type stays as it is, without a draw.
ObjectType getRandType(ObjectType type, SeededRand& random);
}  // namespace ItemType

// The blockers as levels know them.
namespace BlockerType {
ObjectType getTypeByName(std::string_view name);
ObjectType getTypeByCode(int code);  // family codes place nothing
inline bool isStorm(ObjectType type) {
  return type >= ObjectType::BLACK_STORM && type <= ObjectType::WHITE_STORM_2;
}
inline bool isIceBlock(ObjectType type) {
  return traits(type).rootType == ObjectType::ICE_BLOCK;
}
inline bool isIce(ObjectType type) {
  return type == ObjectType::ICE_1 || type == ObjectType::ICE_2;
}
inline bool isVine(ObjectType type) {
  return type == ObjectType::VINE_1 || type == ObjectType::VINE_2;
}
inline bool isHiddenTarget(ObjectType type) {
  return traits(type).rootType == ObjectType::HIDDEN_TARGET;
}
inline bool isHiddenFly(ObjectType type) {
  return traits(type).rootType == ObjectType::HIDDEN_FLY;
}
}  // namespace BlockerType

}  // namespace ravelo
