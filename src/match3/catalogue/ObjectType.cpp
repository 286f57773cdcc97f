#include "match3/catalogue/ObjectType.h"

#include <algorithm>
#include <initializer_list>

#include "match3/catalogue/Scores.h"
#include "match3/random/SeededRand.h"

namespace ravelo {

namespace {

using enum ObjectType;
using Traits = ObjectTraits;

// A plain drop; every other drop is told by how it differs.
constexpr Traits drop(std::string_view name, int code) {
  Traits t{
      .name = name, .code = code, .rootType = DEFAULT, .score = Scores::ITEM, .zLayer = 30, .isDrop = true};
  t.splashMaker = t.matchingSplashMaker = t.colored = t.simple = true;
  return t;
}

constexpr Traits special(std::string_view name, int code, ObjectType type, DamageMapKind damage) {
  Traits t = drop(name, code);
  t.rootType = type;
  t.damage = damage;
  t.score = 0;
  t.simple = false;
  t.activated = true;
  return t;
}

constexpr Traits charged(std::string_view name, int code, ObjectType type, DamageMapKind damage) {
  Traits t = special(name, code, type, damage);
  t.activated = t.destructible = false;
  t.charged = true;
  return t;
}

// Stones, potions, bubbles and stuck drops: no specials, and part of a goal or in its way.
constexpr Traits guest(std::string_view name, int code, ObjectType type, int score) {
  Traits t = drop(name, code);
  t.rootType = type;
  t.score = score;
  t.simple = false;
  return t;
}

constexpr Traits stone() {
  Traits t = guest("stone", 20007, STONE, 0);
  t.colored = t.splashMaker = t.matchingSplashMaker = false;
  t.shield = t.stripeShield = t.matchingSplashTaker = true;
  return t;
}

constexpr Traits untouchable(Traits t) {
  t.colored = t.destructible = t.splashMaker = t.matchingSplashMaker = false;
  t.collect = true;
  return t;
}

constexpr Traits timed(Traits t, std::string_view name, int code) {
  t.name = name;
  t.code = code;
  t.score = 0;
  t.activated = t.destructible = t.rootKind = false;
  t.timed = true;
  t.timedTwin = NONE;
  return t;
}

// A blocker that fills its cell and takes hits from matches beside it.
constexpr Traits block(std::string_view name, int code, ObjectType root) {
  Traits t{.name = name, .code = code, .rootType = root, .score = Scores::ITEM, .zLayer = 40};
  t.isBlocker = t.shield = t.matchingSplashTaker = t.blocker = true;
  return t;
}

constexpr Traits splashed(Traits t) {  // also hit by any drop destroyed beside it
  t.splashTaker = true;
  return t;
}

constexpr Traits collector(std::string_view name, int code) {
  Traits t = block(name, code, COLLECTOR);
  t.width = t.height = 2;
  t.score = 3000;
  return t;
}

constexpr Traits locker(std::string_view name, int code, ObjectType type) {
  Traits t = block(name, code, type);
  t.zLayer = 50;
  t.score = 0;
  t.blocker = t.matchingSplashTaker = false;
  t.antiMove = true;
  return t;
}

// A layer under the drop.
constexpr Traits layer(std::string_view name, int code, ObjectType root, int zLayer) {
  Traits t = block(name, code, root);
  t.zLayer = static_cast<std::int8_t>(zLayer);
  t.score = 0;
  t.blocker = t.matchingSplashTaker = false;
  return t;
}

constexpr Traits ice(std::string_view name, int code) {
  Traits t = layer(name, code, ICE, 20);
  t.destroyFromDoubleDamage = false;
  return t;
}

constexpr Traits dust() {
  Traits t = layer("dust", 32200, DUST, 10);
  t.destructible = t.shield = false;
  return t;
}

constexpr Traits hidden(std::string_view name, ObjectType root, int width, int height) {
  Traits t = layer(name, (root == HIDDEN_TARGET ? 35100 : 35200) + 10 * width + height, root, 10);
  t.damage = DamageMapKind::ACTIVATE_HIDDEN;
  t.destructible = t.shield = false;
  t.collect = true;
  t.width = static_cast<std::int8_t>(width);
  t.height = static_cast<std::int8_t>(height);
  t.score = root == HIDDEN_TARGET ? 2000 * width * height : 0;
  return t;
}

constexpr std::array<Traits, OBJECT_TYPE_COUNT> makeTable() {
  std::array<Traits, OBJECT_TYPE_COUNT> table{};
  const auto at = [&table](ObjectType type) -> Traits& { return table[static_cast<std::size_t>(type)]; };
  using enum DamageMapKind;

  at(DEFAULT) = drop("default", 20000);
  at(ObjectType::HORIZONTAL) =
      special("horizontal", 20052, ObjectType::HORIZONTAL, ACTIVATE_HORIZONTAL_STRIPE);
  at(ObjectType::VERTICAL) = special("vertical", 20051, ObjectType::VERTICAL, ACTIVATE_VERTICAL_STRIPE);
  at(BOMB) = special("bomb", 20001, BOMB, ACTIVATE_BOMB);
  at(BOMB).nextType = CHARGED_BOMB;
  at(FLY) = special("fly", 20002, FLY, ACTIVATE);
  at(ObjectType::PAINT) = special("paint", 20003, ObjectType::PAINT, ACTIVATE_PAINT);
  at(CONTAINER) = guest("container", 20004, CONTAINER, 0);
  at(CONTAINER).collect = true;
  at(COLOR_BOMB) = special("color_bomb", 20006, COLOR_BOMB, ACTIVATE_COLOR_BOMB);
  at(COLOR_BOMB).colored = false;
  at(STONE) = stone();
  at(BUBBLE) = untouchable(guest("bubble", 20008, BUBBLE, 6000));
  at(BUBBLE).floating = true;
  at(STUCK) = untouchable(guest("stuck", 20009, STUCK, 1000));
  at(STUCK).stuck = true;
  for (const ObjectType type : {DEFAULT, BOMB, ObjectType::VERTICAL, ObjectType::HORIZONTAL, COLOR_BOMB,
                                ObjectType::PAINT, CONTAINER, FLY, STONE, BUBBLE, STUCK})
    at(type).rootKind = true;
  at(CHARGED_BOMB) = charged("charged_bomb", 20101, CHARGED_BOMB, ACTIVATE_BOMB);
  at(CHARGED_BIG_BOMB) = charged("charged_big_bomb", 20102, CHARGED_BIG_BOMB, ACTIVATE_BIG_BOMB);

  const auto addTimed = [&at](ObjectType plain, ObjectType twin, std::string_view name, int code) {
    at(twin) = timed(at(plain), name, code);
    at(plain).timedTwin = twin;
  };
  addTimed(DEFAULT, TIMED_DEFAULT, "timed_default", 20200);
  addTimed(ObjectType::HORIZONTAL, TIMED_HORIZONTAL, "timed_horizontal", 20252);
  addTimed(ObjectType::VERTICAL, TIMED_VERTICAL, "timed_vertical", 20251);
  addTimed(BOMB, TIMED_BOMB, "timed_bomb", 20201);
  addTimed(FLY, TIMED_FLY, "timed_fly", 20202);
  addTimed(ObjectType::PAINT, TIMED_PAINT, "timed_paint", 20203);
  addTimed(CONTAINER, TIMED_CONTAINER, "timed_container", 20204);
  addTimed(COLOR_BOMB, TIMED_COLOR_BOMB, "timed_color_bomb", 0);
  at(STRIPE).name = "stripe";

  at(BLACK_STORM) = splashed(block("black_storm", 33100, BLACK_STORM));
  // The other stages follow the first, each with a life and a code more. A hit leaves the one before.
  const auto addStages = [&at](ObjectType type, Traits stage,
                               std::initializer_list<std::string_view> others) {
    at(type) = stage;
    for (const std::string_view name : others) {
      stage.name = name;
      ++stage.code;
      ++stage.lives;
      stage.nextType = type;
      type = static_cast<ObjectType>(static_cast<int>(type) + 1);
      at(type) = stage;
    }
  };
  addStages(WHITE_STORM_1, splashed(block("white_storm_1", 33201, WHITE_STORM)), {"white_storm_2"});
  addStages(CLOUD_1, block("cloud_1", 30101, CLOUD), {"cloud_2", "cloud_3", "cloud_4", "cloud_5", "cloud_6"});
  addStages(ICE_BLOCK_1, splashed(block("ice_block_1", 30201, ICE_BLOCK)),
            {"ice_block_2", "ice_block_3", "ice_block_4", "ice_block_5", "ice_block_6"});
  addStages(SAND_1, block("sand_1", 30301, SAND), {"sand_2", "sand_3", "sand_4", "sand_5", "sand_6"});
  addStages(COLLECTOR_1, collector("collector_1", 30401),
            {"collector_2", "collector_3", "collector_4", "collector_5", "collector_6", "collector_7",
             "collector_8"});
  addStages(ICE_1, ice("ice_1", 32101), {"ice_2"});

  at(ANTI_MOVE) = locker("anti_move", 31100, ANTI_MOVE);
  at(VINE_2) = locker("vine_2", 31200, VINE_2);
  at(VINE_1) = layer("vine_1", 32300, VINE_1, 10);
  at(ObjectType::DUST) = dust();

  at(HIDDEN_FLY_1x2) = hidden("hidden_fly_1x2", HIDDEN_FLY, 1, 2);
  at(HIDDEN_FLY_2x1) = hidden("hidden_fly_2x1", HIDDEN_FLY, 2, 1);
  at(HIDDEN_FLY_2x4) = hidden("hidden_fly_2x4", HIDDEN_FLY, 2, 4);
  at(HIDDEN_FLY_4x2) = hidden("hidden_fly_4x2", HIDDEN_FLY, 4, 2);
  at(HIDDEN_FLY_3x6) = hidden("hidden_fly_3x6", HIDDEN_FLY, 3, 6);
  at(HIDDEN_FLY_6x3) = hidden("hidden_fly_6x3", HIDDEN_FLY, 6, 3);
  at(HIDDEN_TARGET_1x2) = hidden("hidden_target_1x2", HIDDEN_TARGET, 1, 2);
  at(HIDDEN_TARGET_2x4) = hidden("hidden_target_2x4", HIDDEN_TARGET, 2, 4);
  at(HIDDEN_TARGET_3x6) = hidden("hidden_target_3x6", HIDDEN_TARGET, 3, 6);
  at(HIDDEN_TARGET_2x1) = hidden("hidden_target_2x1", HIDDEN_TARGET, 2, 1);
  at(HIDDEN_TARGET_4x2) = hidden("hidden_target_4x2", HIDDEN_TARGET, 4, 2);
  at(HIDDEN_TARGET_6x3) = hidden("hidden_target_6x3", HIDDEN_TARGET, 6, 3);

  at(WHITE_STORM).name = "white_storm";
  at(CLOUD).name = "cloud";
  at(ICE_BLOCK).name = "ice_block";
  at(SAND).name = "sand";
  at(COLLECTOR).name = "collector";
  at(ICE).name = "ice";
  at(HIDDEN_FLY).name = "hidden_fly";
  at(HIDDEN_TARGET).name = "hidden_target";
  return table;
}

template <class Condition>
ObjectType find(Condition condition) {
  for (std::size_t i = 1; i < OBJECT_TYPE_COUNT; ++i)
    if (condition(OBJECT_TRAITS[i])) return static_cast<ObjectType>(i);
  return NONE;
}

}  // namespace

constexpr std::array<ObjectTraits, OBJECT_TYPE_COUNT> OBJECT_TRAITS = makeTable();
static_assert(std::ranges::count(OBJECT_TRAITS, "", &ObjectTraits::name) == 1,
              "makeTable lacks a kind of ObjectType.h");

// A tile map tells kinds by their codes alone. The compiler names the code that two of them have.
constexpr int findSharedCode() {
  for (const Traits& one : OBJECT_TRAITS)
    for (const Traits& other : OBJECT_TRAITS)
      if (&one != &other && one.code != 0 && one.code == other.code) return one.code;
  return 0;
}
static_assert(findSharedCode() == 0, "two kinds in makeTable have the same code");

ObjectType objectTypeByName(std::string_view name) {
  return find([name](const Traits& t) { return t.name == name; });
}

ObjectType ItemType::getTypeByName(std::string_view name) {
  return find([name](const Traits& t) { return t.isDrop && t.code && t.name == name; });
}

ObjectType ItemType::getTypeByCode(int code) {
  return find([code](const Traits& t) { return t.isDrop && t.code && t.code == code; });
}

ObjectType ItemType::getRandType(ObjectType type, SeededRand& random) {
  if (type != STRIPE) return type;
  return random.int32() % 2 == 0 ? ObjectType::HORIZONTAL : ObjectType::VERTICAL;
}

ObjectType BlockerType::getTypeByName(std::string_view name) {
  return find([name](const Traits& t) { return t.isBlocker && t.name == name; });
}

ObjectType BlockerType::getTypeByCode(int code) {
  return find([code](const Traits& t) { return t.isBlocker && t.code == code; });
}

}  // namespace ravelo
