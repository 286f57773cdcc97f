#include "match3/catalogue/ObjectType.h"

#include <algorithm>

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
constexpr Traits block(std::string_view name, int code, ObjectType root, int lives, ObjectType below) {
  Traits t{.name = name, .code = code, .rootType = root, .nextType = below, .score = Scores::ITEM};
  t.lives = static_cast<std::int8_t>(lives);
  t.zLayer = 40;
  t.isBlocker = t.shield = t.matchingSplashTaker = t.blocker = true;
  return t;
}

constexpr Traits splashed(Traits t) {  // also hit by any drop destroyed beside it
  t.splashTaker = true;
  return t;
}

constexpr Traits collector(std::string_view name, int code, int lives, ObjectType below) {
  Traits t = block(name, code, COLLECTOR, lives, below);
  t.width = t.height = 2;
  t.score = 3000;
  return t;
}

constexpr Traits locker(std::string_view name, int code, ObjectType type) {
  Traits t = block(name, code, type, 1, NONE);
  t.zLayer = 50;
  t.score = 0;
  t.blocker = t.matchingSplashTaker = false;
  t.antiMove = true;
  return t;
}

// A layer under the drop.
constexpr Traits layer(std::string_view name, int code, ObjectType root, int zLayer) {
  Traits t = block(name, code, root, 1, NONE);
  t.zLayer = static_cast<std::int8_t>(zLayer);
  t.score = 0;
  t.blocker = t.matchingSplashTaker = false;
  return t;
}

constexpr Traits ice(std::string_view name, int code, int lives, ObjectType below) {
  Traits t = layer(name, code, ICE, 20);
  t.lives = static_cast<std::int8_t>(lives);
  t.nextType = below;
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

  at(BLACK_STORM) = splashed(block("black_storm", 33100, BLACK_STORM, 1, NONE));
  at(WHITE_STORM_1) = splashed(block("white_storm_1", 33201, WHITE_STORM, 1, NONE));
  at(WHITE_STORM_2) = splashed(block("white_storm_2", 33202, WHITE_STORM, 2, WHITE_STORM_1));
  at(CLOUD_1) = block("cloud_1", 30101, CLOUD, 1, NONE);
  at(CLOUD_2) = block("cloud_2", 30102, CLOUD, 2, CLOUD_1);
  at(CLOUD_3) = block("cloud_3", 30103, CLOUD, 3, CLOUD_2);
  at(CLOUD_4) = block("cloud_4", 30104, CLOUD, 4, CLOUD_3);
  at(CLOUD_5) = block("cloud_5", 30105, CLOUD, 5, CLOUD_4);
  at(CLOUD_6) = block("cloud_6", 30106, CLOUD, 6, CLOUD_5);
  at(ICE_BLOCK_1) = splashed(block("ice_block_1", 30201, ICE_BLOCK, 1, NONE));
  at(ICE_BLOCK_2) = splashed(block("ice_block_2", 30202, ICE_BLOCK, 2, ICE_BLOCK_1));
  at(ICE_BLOCK_3) = splashed(block("ice_block_3", 30203, ICE_BLOCK, 3, ICE_BLOCK_2));
  at(ICE_BLOCK_4) = splashed(block("ice_block_4", 30204, ICE_BLOCK, 4, ICE_BLOCK_3));
  at(ICE_BLOCK_5) = splashed(block("ice_block_5", 30205, ICE_BLOCK, 5, ICE_BLOCK_4));
  at(ICE_BLOCK_6) = splashed(block("ice_block_6", 30206, ICE_BLOCK, 6, ICE_BLOCK_5));
  at(SAND_1) = block("sand_1", 30301, SAND, 1, NONE);
  at(SAND_2) = block("sand_2", 30302, SAND, 2, SAND_1);
  at(SAND_3) = block("sand_3", 30303, SAND, 3, SAND_2);
  at(SAND_4) = block("sand_4", 30304, SAND, 4, SAND_3);
  at(SAND_5) = block("sand_5", 30305, SAND, 5, SAND_4);
  at(SAND_6) = block("sand_6", 30306, SAND, 6, SAND_5);
  at(COLLECTOR_1) = collector("collector_1", 30401, 1, NONE);
  at(COLLECTOR_2) = collector("collector_2", 30402, 2, COLLECTOR_1);
  at(COLLECTOR_3) = collector("collector_3", 30403, 3, COLLECTOR_2);
  at(COLLECTOR_4) = collector("collector_4", 30404, 4, COLLECTOR_3);
  at(COLLECTOR_5) = collector("collector_5", 30405, 5, COLLECTOR_4);
  at(COLLECTOR_6) = collector("collector_6", 30406, 6, COLLECTOR_5);
  at(COLLECTOR_7) = collector("collector_7", 30407, 7, COLLECTOR_6);
  at(COLLECTOR_8) = collector("collector_8", 30408, 8, COLLECTOR_7);

  at(ANTI_MOVE) = locker("anti_move", 31100, ANTI_MOVE);
  at(VINE_2) = locker("vine_2", 31200, VINE_2);
  at(VINE_1) = layer("vine_1", 32300, VINE_1, 10);
  at(ObjectType::DUST) = dust();
  at(ICE_1) = ice("ice_1", 32101, 1, NONE);
  at(ICE_2) = ice("ice_2", 32102, 2, ICE_1);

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

// A hit that takes a life leaves the same blocker with one life less.
constexpr bool areStagesWhole() {
  return std::ranges::all_of(OBJECT_TRAITS, [](const Traits& kind) {
    const Traits& next = OBJECT_TRAITS[static_cast<std::size_t>(kind.nextType)];
    return kind.lives < 2 || (next.rootType == kind.rootType && next.lives == kind.lives - 1);
  });
}
static_assert(areStagesWhole(), "a kind in makeTable has a nextType that isn't its next stage");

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
