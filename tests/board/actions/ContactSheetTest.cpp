#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <string>

#include "board/actions/AnimatedGame.h"
#include "board/actions/FrameSheet.h"
#include "match3/actions/ActionDataFactories.h"
#include "match3/board/WindowMask.h"
#include "match3/damage/DamageMap.h"
#include "ui/ScreenRun.h"

namespace ravelo {
namespace {

using enum ObjectType;
using Rows = std::vector<std::string_view>;

// The two lowest rows keep a move in the corner, or all drops would be shuffled afterwards.
const Rows NO_MATCH{"CYOGRPC", "OGRPCYO", "RPCYOGR", "CYOGRPC", "OGRPCYO", "RPCYOGR", "CYOGRRC"};
const Rows MATCH_OF_THREE{"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGRPC", "OGRPCYO", "RPCYOGR", "CYOGRRC"};
const Rows MATCH_OF_FOUR{"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGBPC", "OGRPCYO", "RPCYOGR", "CYOGRRC"};
const Rows MATCH_OF_FIVE{"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGBBC", "OGRPCYO", "RPCYOGR", "CYOGRRC"};
constexpr int TURNS_PER_FRAME = 3;  // a tenth of a second
constexpr int COLUMNS = 6, MAX_FRAMES = 60, FRAMES_AFTER_REST = 4;

// What a touch sets off on a small board. Its frames are saved as frames/NAME.png in the build folder, all on
// one picture, for people to look at.
struct Scene {
  std::string name;
  std::function<void(LevelFixture& game)> prepare;
  FieldCoord from;
  std::optional<FieldCoord> to;  // two drops are swapped; without it, the first is hit
  Rows rows = NO_MATCH;
  void (*act)(LevelFixture& game) = nullptr;  // in place of a touch
};

void PrintTo(const Scene& scene, std::ostream* stream) {
  *stream << scene.name;
}

class ContactSheets : public testing::TestWithParam<Scene> {};

TEST_P(ContactSheets, ShowWhatATouchSetsOff) {
  const Scene& scene = GetParam();
  ScreenRun run;
  bool isLoaded = false;
  Framework::assetManager().enqueue("app:/packs/ingame.pack");
  Framework::assetManager().load([&isLoaded] { isLoaded = true; });
  while (!isLoaded)
    run.turns(1);

  AnimatedGame screen(*run.device, scene.rows);
  if (scene.prepare) scene.prepare(screen.game);
  screen.start();
  run.turns(2);
  if (scene.act)
    scene.act(screen.game);
  else if (scene.to)
    screen.game.swap(scene.from.x, scene.from.y, scene.to->x, scene.to->y);
  else
    screen.game.level->useBooster(scene.from.x, scene.from.y, BoosterType::PICK);
  EXPECT_TRUE(screen.isPlaying());

  FrameSheet sheet(COLUMNS);
  const int width = static_cast<int>(scene.rows.front().size() * 64),
            height = static_cast<int>(std::min<std::size_t>(scene.rows.size(), WINDOW_SIZE) * 64);
  for (int frame = 0, rest = 0; frame < MAX_FRAMES && rest < FRAMES_AFTER_REST; ++frame) {
    if (!screen.isPlaying()) ++rest;
    sheet.add(FrameSheet::cut(run.device->renderer().readPixels(), AnimatedGame::BOARD_X - 96,
                              AnimatedGame::BOARD_Y - 32, width + 128, height + 64)
                  .halved());
    run.turns(TURNS_PER_FRAME);
  }
  EXPECT_TRUE(screen.waitForRest());
  screen.expectSameDrops();
  std::filesystem::create_directories(BINARY_DIR "/frames");
  EXPECT_TRUE(sheet.print().savePng(BINARY_DIR "/frames/" + scene.name + ".png"));
}

Scene match(std::string name, Rows rows) {
  return {std::move(name), {}, {3, 2}, FieldCoord{3, 3}, std::move(rows)};
}

// Of drops that the goal doesn't want, so that one sees where they go.
Scene makeSpecial(std::string name, Rows rows) {
  Scene scene = match(std::move(name), std::move(rows));
  scene.prepare = [](LevelFixture& game) { game.config->levelVariant.collectorTargets = {{10001, 100}}; };
  return scene;
}

Scene special(std::string name, ObjectType type) {
  return {std::move(name), [type](LevelFixture& game) { game.put(3, 3, type); }, {3, 3}, {}};
}

Scene mixOf(std::string name, ObjectType first, ObjectType second) {
  const auto prepare = [first, second](LevelFixture& game) {
    game.put(3, 3, first);
    game.put(4, 3, second);
  };
  return {std::move(name), prepare, {3, 3}, FieldCoord{4, 3}};
}

// In a row, beside the row that a stripe clears, or in it.
Scene blockers(std::string name, std::vector<ObjectType> types, int row) {
  const auto prepare = [types = std::move(types), row](LevelFixture& game) {
    int x = 0;
    for (const ObjectType type : types) {
      game.put(x, row, type);
      x += traits(type).width;
    }
    game.put(6, 3, HORIZONTAL);
  };
  return {std::move(name), prepare, {6, 3}, {}};
}

// Below a match of five.
Scene matchOver(std::string name, std::vector<ObjectType> types) {
  const auto prepare = [types = std::move(types)](LevelFixture& game) {
    int x = 1;
    for (const ObjectType type : types) {
      game.put(x, 4, type);
      x += traits(type).width;
    }
  };
  return {std::move(name), prepare, {3, 2}, FieldCoord{3, 3}, MATCH_OF_FIVE};
}

// A stripe clears what the goal wants. One move is left for the end.
Scene goal(std::string name, LevelType type, void (*prepare)(LevelFixture& game)) {
  const auto prepareAll = [type, prepare](LevelFixture& game) {
    game.setType(type);
    game.config->levelVariant.movesLimit = 1;
    game.put(3, 3, HORIZONTAL);
    prepare(game);
  };
  return {std::move(name), prepareAll, {3, 3}, {}};
}

// After a match elsewhere, they take new cells.
Scene spreading(std::string name, LevelType type, std::array<ObjectType, 2> types) {
  const auto prepare = [type, types](LevelFixture& game) {
    game.setType(type);
    game.config->levelVariant.chanceToGrow = 100;
    for (int x = 0; x < 4; ++x)
      game.put(x, 5, types[x < 2 ? 0 : 1]);
  };
  return {std::move(name), prepare, {3, 2}, FieldCoord{3, 3}, MATCH_OF_THREE};
}

// Six drops and a stone vanish at once, and the points of one cell rise.
void destroyTogether(LevelFixture& game) {
  Match3Logic& level = *game.level;
  const StepRef step = level.steps().makeStep();
  DamageMap map;
  for (int x = 1; x < 4; ++x)
    for (int y = 2; y < 4; ++y)
      map.targets.push_back(game.drop(x, y));
  ActionDataFactories::makeMassDestroy(map, *step);
  ActionDataFactories::makeSpawnInfection({6, 0}, *step);
  for (const int x : {5, 6}) {
    ActionData& splash = step->add(DropActionType::SPLASH_CELL);
    splash.toX = static_cast<std::int16_t>(x);
    splash.toY = 3;
    splash.score = 500;
  }
  for (const BaseModel* drop : map.targets)
    game.field().clearItem(game.cell(drop->x, drop->y));
  game.field().clearItem(game.cell(5, 3));
  level.beginMoveLifeCycle({step});
}

const Scene SCENES[] = {
    match("swap", MATCH_OF_THREE),
    {"wrong_swap", {}, {2, 2}, FieldCoord{3, 2}},
    makeSpecial("make_stripe", MATCH_OF_FOUR),
    makeSpecial("make_bomb", {"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGRPC", "OGRBCYO", "RPCBOGR", "CYOGRRC"}),
    makeSpecial("make_fly", {"CYOGRPC", "OGRPCYO", "RPCBOGR", "CYBGRPC", "OGBBCYO", "RPCYOGR", "CYOGRRC"}),
    makeSpecial("make_color_bomb", MATCH_OF_FIVE),
    makeSpecial("make_paint", {"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGBBC", "OGRBCYO", "RPCBOGR", "CYOGRRC"}),

    // What the board does by itself.
    {"slide", {}, {1, 5}, {}, {"CYOGRPC", "OGRPCYO", "RPCYOGR", "C###RPC", "OGRPCYO", "RPCYOGR", "CYOGRRC"}},
    {"stones",
     [](LevelFixture& game) {
       game.config->stoneSpawnRate = 1;
       game.config->minNumStoneOnScreen = game.config->maxNumStoneOnScreen = 2;
     },
     {3, 2},
     FieldCoord{3, 3},
     MATCH_OF_FOUR},
    {"portal",
     [](LevelFixture& game) {
       auto& portals = game.config->portals;
       portals = {{"1", {3, 2}, {0, -1}, FieldCoord{5, 4}}, {"2", {5, 4}, {0, 1}, FieldCoord{3, 2}}};
       game.config->portalTubes = {{1, portals[0], portals[1], {{3, 3}, {4, 3}, {5, 3}}}};
       game.put(5, 6, VERTICAL);
     },
     {5, 6},
     {},
     {"CYOGRPC", "OGRPCYO", "RPCYOGR", "C#####C", "OGRPCYO", "RPCYOGR", "RYOGYRC"}},
    {"camera",
     [](LevelFixture& game) {
       game.setType(LevelType::CLEAN_TILES);
       game.config->cameraTargets = {{4, 4}, {4, 8}};
       for (const int y : {3, 10})
         game.put(2, y, VINE_1);
     },
     {3, 2},
     FieldCoord{3, 3},
     {"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGRPC", "OGRPCYO", "RPCYOGR", "CYOGRPC", "OGRPCYO", "RPCYOGR",
      "CYOGRPC", "OGRPCYO", "RPCYOGR", "CYOGRRC"}},
    match("shuffle", {"CYOGRPC", "OGRPCYO", "RPCBOGR", "CBBGRPC", "OGRPCYO", "RPCYOGR", "CYOGRPC"}),

    {"booster_swap",
     {},
     {},
     {},
     NO_MATCH,
     [](LevelFixture& game) {
       game.level->swapForFree({2, 2}, {3, 2});
     }},
    {"mass_destroy", [](LevelFixture& game) { game.put(5, 3, STONE); }, {}, {}, NO_MATCH, destroyTogether},

    special("horizontal", HORIZONTAL),
    special("vertical", VERTICAL),
    special("bomb", BOMB),
    special("fly", FLY),
    special("paint", PAINT),
    special("color_bomb", COLOR_BOMB),

    mixOf("mix_paints", PAINT, PAINT),
    mixOf("mix_paint_color_bomb", PAINT, COLOR_BOMB),
    mixOf("mix_color_bombs", COLOR_BOMB, COLOR_BOMB),
    mixOf("mix_paint_bomb", PAINT, BOMB),
    mixOf("mix_paint_stripe", PAINT, HORIZONTAL),
    mixOf("mix_paint_fly", PAINT, FLY),
    mixOf("mix_bomb_color_bomb", BOMB, COLOR_BOMB),
    mixOf("mix_stripe_color_bomb", VERTICAL, COLOR_BOMB),
    mixOf("mix_fly_color_bomb", FLY, COLOR_BOMB),
    mixOf("mix_stripe_bomb", VERTICAL, BOMB),
    mixOf("mix_bombs", BOMB, BOMB),
    mixOf("mix_paint", PAINT, DEFAULT),
    mixOf("mix_color_bomb", COLOR_BOMB, DEFAULT),
    mixOf("mix_stripes", VERTICAL, HORIZONTAL),
    mixOf("mix_fly_bomb", FLY, BOMB),
    mixOf("mix_fly_stripe", FLY, VERTICAL),
    mixOf("mix_flies", FLY, FLY),

    matchOver("blockers_clouds", {CLOUD_1, CLOUD_2, CLOUD_3, CLOUD_4, CLOUD_6}),
    matchOver("blockers_sand", {SAND_1, SAND_2, SAND_3, SAND_4, SAND_6}),
    matchOver("blockers_collectors", {COLLECTOR_1, COLLECTOR_6}),
    blockers("blockers_ice_blocks",
             {ICE_BLOCK_1, ICE_BLOCK_2, ICE_BLOCK_3, ICE_BLOCK_4, ICE_BLOCK_5, ICE_BLOCK_6}, 4),
    blockers("blockers_storms", {BLACK_STORM, WHITE_STORM_1, WHITE_STORM_2, STONE}, 4),
    blockers("blockers_under_drops", {ICE_1, ICE_2, VINE_1, VINE_2, ANTI_MOVE, ObjectType::DUST}, 3),

    goal("goal_potions", LevelType::COLLECT_CONTAINER,
         [](LevelFixture& game) {
           for (int x = 0; x < 7; ++x)
             game.put(x, 6, 40200);
           for (const int x : {1, 5})
             game.put(x, 3, CONTAINER);
         }),
    goal("goal_bubbles", LevelType::CROSS_LINE,
         [](LevelFixture& game) {
           for (const int x : {1, 5}) {
             game.put(x, 2, BUBBLE);
             game.config->levelVariant.saveBubble.push_back({x, {{x, 3, 0, 1}}});
           }
         }),
    goal("goal_stuck", LevelType::GET_STUCK,
         [](LevelFixture& game) {
           game.put(1, 4, STUCK);
           game.put(1, 4, ICE_BLOCK_1);
           game.put(5, 4, STUCK);
           game.put(5, 4, SAND_1);
         }),
    goal("goal_hidden", LevelType::FIND_HIDDEN,
         [](LevelFixture& game) {
           for (int x = 0; x < 7; ++x)
             game.put(x, 3, ICE_1);
           game.put(0, 3, HIDDEN_TARGET_4x2);
           game.put(4, 3, HIDDEN_FLY_2x1);
           game.config->levelVariant.preferredNumberOfRabbits = 1;
           game.config->levelVariant.preferredNumberOfFireFlies = 1;
         }),
    spreading("goal_storms", LevelType::CLEAN_CELLS, {BLACK_STORM, WHITE_STORM_1}),
    spreading("goal_vines", LevelType::CLEAN_TILES, {VINE_1, VINE_1}),
    goal("goal_dust", LevelType::SPREAD_ALL,
         [](LevelFixture& game) {
           for (int x = 2; x < 5; ++x)
             game.put(x, 3, ObjectType::DUST);
         }),
    {"goal_battle",
     [](LevelFixture& game) {
       game.setType(LevelType::BATTLE);
       game.config->levelVariant.leftTargets = {10007, 10001};
       game.config->levelVariant.rightTargets = {10002, 10004};
       game.config->levelVariant.targetCount = 100;
     },
     {3, 2},
     FieldCoord{3, 3},
     MATCH_OF_THREE},
    {"end_cascade",
     [](LevelFixture& game) {
       game.config->levelVariant.collectorTargets = {{10007, 3}};
       game.config->levelVariant.movesLimit = 7;
     },
     {3, 2},
     FieldCoord{3, 3},
     MATCH_OF_THREE},
};

INSTANTIATE_TEST_SUITE_P(, ContactSheets, testing::ValuesIn(SCENES),
                         [](const auto& scene) { return scene.param.name; });

}  // namespace
}  // namespace ravelo
