#pragma once

#include <ostream>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "match3/LevelFixture.h"
#include "match3/spawn/WeightedColorGenerator.h"

namespace ravelo {

// Whole games, from the first board to the end of the level. A level plays again from its seed and its moves
// on every device and by every build: when one of these ends differently, the logs that players have sent can
// no longer be played.
struct GoldenGame {
  enum class Player { ANY_MOVE, HINTS };

  std::string_view name;
  Player player;
  std::vector<std::string_view> rows;
  void (*prepare)(LevelFixture& game);
  std::string_view end;  // see outcome

  // Its next move. False when it is over.
  bool play(LevelFixture& game, SeededRand& random) const {
    if (player == Player::ANY_MOVE) return game.playAnyMove(random);
    if (game.level->endGame().isGameFinished()) return false;
    const auto hint = game.level->moveHelper().getBestPossibleMove();
    return hint && game.swap(hint->moveFrom.x, hint->moveFrom.y, hint->moveTo.x, hint->moveTo.y);
  }
};

inline void PrintTo(const GoldenGame& game, std::ostream* stream) {
  *stream << game.name;
}

// The board, the counts, and the next colours: these differ as soon as one draw was too many or too few.
inline std::string outcome(LevelFixture& game) {
  const GameModeBase& mode = game.level->gameMode();
  std::string text = "\n";
  for (const std::string& row : game.rows())
    text += row + "\n";
  text += std::string(nameOf(game.level->endGame().typeEndGame())) + " after " +
          std::to_string(mode.steps()) + " moves, score " + std::to_string(mode.score()) + ", goal " +
          std::to_string(mode.currentCount()) + " of " + std::to_string(mode.targetCount()) + ", next ";
  for (int i = 0; i < 8; ++i)
    text +=
        LevelFixture::LETTERS[static_cast<std::size_t>(idOf(game.level->colorGenerator().getRandomColor()))];
  return text;
}

namespace golden {

using enum ObjectType;
using Player = GoldenGame::Player;

inline const std::vector<std::string_view> OPEN_BOARD(9, "........."), TALL_BOARD(13, ".........");

inline void putInRows(LevelFixture& game, int from, int to, int code) {
  for (int y = from; y <= to; ++y)
    for (int x = 0; x < 9; ++x)
      game.put(x, y, code);
}

inline const GoldenGame GAMES[] = {
    {"collector", Player::ANY_MOVE, OPEN_BOARD,
     [](LevelFixture& game) {
       game.config->levelVariant.collectorTargets = {{10005, 40}, {10001, 40}, {20001, 2}};
     },
     R"(
POYRORRPO
COGOOGOPR
CPYRCPCOC
YCPOGRYYG
CGCORCROC
OGPGORRGO
POOGGOGPR
GOPRYRGOG
PRRYOGRYC
end_game_win after 43 moves, score 62800, goal 82 of 82, next RORCYYRR)"},
    // Blockers of many kinds, a pipe, a bend and specials from the spawn points.
    {"obstacles",
     Player::ANY_MOVE,
     {"....#....", ".........", ".........", ".........", ".........", ".........", ".........", ".........",
      "#.......#"},
     [](LevelFixture& game) {
       for (const auto& [x, y, type] : {std::tuple(0, 4, CLOUD_2),
                                        {1, 4, ICE_BLOCK_3},
                                        {2, 4, SAND_1},
                                        {3, 6, COLLECTOR_4},
                                        {6, 4, ANTI_MOVE},
                                        {7, 4, ICE_2},
                                        {8, 4, VINE_2},
                                        {5, 5, STONE},
                                        {4, 2, BOMB},
                                        {2, 2, FLY}})
         game.put(x, y, type);
       game.config->accelerationMap[3][4] = Direction::RIGHT;
       game.config->portals = {{"1", {1, 8}, {0, -1}, FieldCoord{4, 1}},
                               {"2", {4, 1}, {0, 1}, FieldCoord{1, 8}}};
       game.config->specialItemsAmmunitionData = {{PAINT, 3, 1, 0}, {COLOR_BOMB, 5, 1, 0}};
       game.config->maxNumStoneOnScreen = 2;
       game.config->stoneSpawnRate = 1;
     },
     R"(
YOYO#OGGY
PPGYPoRGY
GCC?GYPOO
PGGCYG?CP
PYYCOGRYP
OCOGGYyGC
YGYG?OYYC
OO?OCYGyG
#YYOGYYG#
end_game_lose_move after 50 moves, score 120080, goal 0 of 100000, next YRPYYYRP)"},
    // One game for each of the other goals, on boards where the goal's own rules have much to do.
    {"battle", Player::HINTS, OPEN_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::BATTLE);
       game.config->levelVariant.leftTargets = {10001, 10003};
       game.config->levelVariant.rightTargets = {10002, 10004};
       game.config->levelVariant.targetCount = 120;
     },
     R"(
RCPPCRRPP
PPRROOCYG
CPPYYRYPR
ORCYCYYPG
CRGOGOROO
CGOGPRPRC
GYGRYPYRY
RYPGRGCCG
GOOYGGRCO
end_game_win after 36 moves, score 63260, goal 120 of 120, next OCGRCOPR)"},
    // Mist pushes up from below; each potion that is gone clears one of its rows.
    {"potions", Player::HINTS, OPEN_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::COLLECT_CONTAINER);
       putInRows(game, 4, 8, 40200);
       game.config->levelVariant.potion.spawnPotionAfterNumSwitches = 3;
       game.config->levelVariant.potion.minNumPotionOnScreen = 1;
       game.config->levelVariant.potion.maxNumPotionOnScreen = 3;
     },
     R"(
CCOCGCRRC
YPGGCYPRO
CGGCGRRYR
CPOOCYRYC
OYGCPRPGR
GGYRYCPGO
PPCGPYOPR
CYORYGCYR
YOYCGCYGC
end_game_win after 10 moves, score 139460, goal 5 of 5, next YOOOCCGC)"},
    {"bubbles", Player::HINTS, TALL_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::CROSS_LINE);
       putInRows(game, 9, 11, 40200);
       putInRows(game, 6, 6, traits(ICE_BLOCK_1).code);
       for (const int x : {1, 4, 7}) {
         game.put(x, 2, BUBBLE);
         game.config->levelVariant.saveBubble.push_back({x, {{x, 12, 0, 1}}});
       }
       game.config->cameraTargets = {{4, 4}, {4, 8}};
       game.config->levelVariant.potion.minNumPotionOnScreen = 2;
     },
     R"(
YRGROOGOY
YCPRCGGRC
OCCGGCCCO
OOPCYOGRC
GCGYPGPYG
RCOPPGPYR
YRROYCYCP
PYPRCGYRP
RCGCYPPRC
OYOPOYGYY
YCPRCCYOC
COCPRCRPR
RCOGPPGPC
end_game_win after 35 moves, score 90400, goal 3 of 3, next COYYOOCC)"},
    {"stuck", Player::HINTS, TALL_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::GET_STUCK);
       for (const int x : {1, 3, 5, 7})
         for (const int y : {4, 11}) {
           game.put(x, y, STUCK);
           game.put(x, y, x < 5 ? ICE_BLOCK_2 : SAND_1);
         }
       game.config->cameraTargets = {{4, 4}, {4, 8}};
     },
     R"(
GGYPYOYRG
YCCGCCRGC
RCCORGCCP
GORGYCRCG
YOGYPGCOO
ROGYPYYPC
ORCGCOPRC
GCCPPOOYY
ORRGGRGPR
OCCYYGGOC
YOCGGRCRR
YGPRGPYCY
CPYPRCYYR
end_game_win after 23 moves, score 104080, goal 8 of 8, next CPOPRYRR)"},
    {"hidden", Player::HINTS, TALL_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::FIND_HIDDEN);
       putInRows(game, 2, 12, traits(ICE_1).code);
       for (const auto& [x, y, type] : {std::tuple(1, 2, HIDDEN_TARGET_2x4),
                                        {5, 4, HIDDEN_TARGET_1x2},
                                        {7, 5, HIDDEN_TARGET_2x1},
                                        {3, 7, HIDDEN_TARGET_4x2},
                                        {0, 9, HIDDEN_TARGET_1x2},
                                        {4, 2, HIDDEN_FLY_2x1},
                                        {6, 2, HIDDEN_FLY_1x2},
                                        {2, 10, HIDDEN_FLY_2x1}})
         game.put(x, y, type);
       game.config->levelVariant.preferredNumberOfRabbits = 4;
       game.config->cameraTargets = {{4, 4}, {4, 8}};
     },
     R"(
COGYGRPPR
GOYOYYGGG
OPROOGPGP
PGRPGCPPR
RCRCGCGPC
RORYYGYGO
OYORYOPYO
CCRCCROCR
GCOGYPCCO
RPOYCYPYC
RPCYCCGPG
GRYCGOPCR
YOCROGOOG
end_game_win after 28 moves, score 139940, goal 4 of 4, next OPYCOGPC)"},
    {"storms", Player::HINTS, OPEN_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::CLEAN_CELLS);
       putInRows(game, 7, 7, traits(BLACK_STORM).code);
       putInRows(game, 8, 8, traits(WHITE_STORM_2).code);
     },
     R"(
RPRYRGPRC
PPGPCPRGC
CYRCYCGPY
RYGCRYCOP
RCYRPCYRG
-pGCOGRpO
-PcYgPYGC
-----CGYY
PYR--RGCO
end_game_lose_move after 50 moves, score 21880, goal 12 of 0, next YYYOCCRO)"},
    {"vines", Player::HINTS, TALL_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::CLEAN_TILES);
       for (const int y : {6, 12}) {
         putInRows(game, y, y, traits(VINE_1).code);
         game.put(4, y, VINE_2);
       }
       game.config->cameraTargets = {{4, 4}, {4, 8}};
     },
     R"(
PGRPOYPOG
PCGPGYGYP
PCYOYPYPY
PCYOGGCPC
OCGRYYGCR
CGPYPORRY
PRRPRCRPC
RRGGORCOC
OCGOPCYCR
OGCRROGRO
PRYCYCCGY
OGGYRYROR
OPOOPCGOY
end_game_win after 28 moves, score 95740, goal 0 of 0, next COGGCGOC)"},
    {"dust", Player::HINTS, OPEN_BOARD,
     [](LevelFixture& game) {
       game.setType(LevelType::SPREAD_ALL);
       putInRows(game, 4, 4, traits(DUST).code);
       putInRows(game, 7, 7, traits(CLOUD_1).code);
       game.config->specialItemsAmmunitionData = {{FLY, 2, 1, 0}, {HORIZONTAL, 3, 1, 0}};
     },
     R"(
YCPGPYGOP
CGRGPOCYC
CPORGGOGO
GCOPRCYGC
YPPCGPCYO
GRORYGGYO
YYPYYPPRG
PGYGGCRPY
GGPOGYYCP
end_game_win after 23 moves, score 119020, goal 81 of 81, next PYCPROYO)"},
};

}  // namespace golden

}  // namespace ravelo
