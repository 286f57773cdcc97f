#include <gmock/gmock.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <stdexcept>
#include <string>

#include "base/Json.h"
#include "levelcheck/Measure.h"
#include "levelcheck/Oversights.h"
#include "match3/board/FieldModel.h"
#include "match3/level/LevelDrawing.h"
#include "match3/matching/ComboMaker.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"
#include "server/Content.h"

namespace ravelo {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<std::string> levelsIn(const std::string& folder) {
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(SOURCE_DIR "/" + folder))
    if (entry.path().extension() == ".json" && !entry.path().stem().string().starts_with('_'))
      names.push_back(entry.path().stem().string());
  std::sort(names.begin(), names.end());
  return names;
}
std::string nameOfTest(const testing::TestParamInfo<std::string>& info) {
  return (std::isdigit(static_cast<unsigned char>(info.param[0])) ? "Level" : "") + info.param;
}

// Drawings.

TEST(LevelDrawing, BecomesALevel) {
  const Value level = LevelDrawing::toLevel(Json::parse(R"({
    "levelType": "cross_line", "rowsAbove": 1, "legend": {"i": "default ice_2", "m": "default blue mist"},
    "contracts": [{"product": "container"}, {"product": 20007}],
    "board": [" .R",
              "-im"],
    "flow": ["v<v",
             "vvv"]})"));
  EXPECT_EQ(
      Json::write(level["tileMap"]),
      "[[[40000],[40000],[40000]],[[40000],[20000],[20000,10005]],[[],[20000,32102],[20000,10007,40200]]]");
  EXPECT_EQ(Json::write(level["trafficMap"][1]), "[[0,1],[-1,0],[0,1]]");
  // Down the first column, the last one, and up out of the mist. The middle one is fed from its right.
  EXPECT_EQ(Json::write(level["factoriesMap"]),
            R"([{"factoryId":1,"coord":[2,1]},{"factoryId":1,"coord":[0,2]},{"factoryId":2,"coord":[2,2]}])");
  EXPECT_EQ(Json::write(level["factories"]), R"([{"id":1,"normal":[0,1]},{"id":2,"normal":[0,-1]}])");
  EXPECT_EQ(Json::write(level["contracts"]), R"([{"product":20004},{"product":20007}])");
  EXPECT_FALSE(level.has("legend"));
}

// What slides round a gap fills the cells behind it. Where nothing can, drops come in, or a hole would stay.
TEST(LevelDrawing, FillsCellsThatAGapCutsOff) {
  const auto spawnPointsOf = [](const std::string& board) {
    const Value drawing = Json::parse(
        R"({"levelType": "collector", "movesLimit": 5, "numberOfColors": 5, "board": )" + board + "}");
    return Json::write(LevelDrawing::toLevel(drawing)["factoriesMap"]);
  };
  EXPECT_EQ(spawnPointsOf(R"(["..", " .", ".."])"),
            R"([{"factoryId":1,"coord":[0,0]},{"factoryId":1,"coord":[1,0]}])");
  EXPECT_EQ(spawnPointsOf(R"([". ", "  ", ". "])"),
            R"([{"factoryId":1,"coord":[0,0]},{"factoryId":1,"coord":[0,2]}])");
}

TEST(LevelDrawing, TellsWhatMakesNoSense) {
  for (const auto& [drawing, message] : std::map<std::string, std::string>{
           {R"({"board": ["..", "."]})", "row 2"},
           {R"({"board": []})", "no list of rows"},
           {R"({"board": [".x"]})", "the legend lacks \"x\""},
           {R"({"board": [".x"], "legend": {"x": "defualt"}})", "nothing is called \"defualt\""},
           {R"({"board": [".."], "flow": ["vo"]})", "no direction"},
           {R"({"board": [".."], "flow": ["v"]})", "differ in size"}}) {
    try {
      LevelDrawing::toLevel(Json::parse(drawing));
      ADD_FAILURE() << drawing;
    } catch (const std::runtime_error& error) {
      EXPECT_THAT(error.what(), HasSubstr(message));
    }
  }
}

// What the game would play without a word.
TEST(Levelcheck, TellsOversights) {
  const auto file = fs::temp_directory_path() / ("ravelo_oversights_" + std::to_string(getpid()) + ".json");
  const std::string start = R"({"numberOfColors": 4, "board": ["..."], )";
  for (
      const auto& [goal, oversight] : std::map<std::string, std::string>{
          {R"("levelType": "collector", "movesLimit": 5)", "\"collectorTargets\" is missing"},
          {R"("levelType": "collector", "movesLimit": 5, "collectorTargets": [{"code": "red", "count": 9}])",
           "the goal wants red, which never comes"},
          {R"("levelType": "collector", "movesLimit": 5, "collectorTargets": [{"code": "cyan", "count": -9}])",
           "\"count\" is below 0"},
          {R"("levelType": "clean_cells", "movesLimit": 0)", "\"movesLimit\" is at least 1"},
          {R"("levelType": "clean_cells", "movesLimit": 5, "starPoints": [5, 9, 7])",
           "each score of \"starPoints\" is higher than the one before"},
          {R"("levelType": "clean_cells", "movesLimit": 5, "moveLimit": 5)",
           "nothing reads \"moveLimit\" in a level with this goal"},
          {R"("levelType": "clean_cells", "movesLimit": 5, "targetCount": 5)",
           "nothing reads \"targetCount\" in a level with this goal"}}) {
    std::ofstream(file) << start << goal << "}";
    EXPECT_THAT(oversightsOf(file), ElementsAre(oversight));
  }
  fs::remove(file);
}

// Levels that cannot be played are refused, and the reader says why.

TEST(BrokenLevels, AreRefused) {
  const std::map<std::string, std::string> reasons{
      {"board_without_rows", "it has no board"},
      {"goal_without_a_mode", "it has no goal"},
      {"gravity_smaller_than_the_board", "its traffic map is smaller than its board"},
      {"nine_colours", "it needs 1 to 8 colours"},
      {"no_board", "it has no board"},
      {"no_colours", "it needs 1 to 8 colours"},
      {"no_gravity", "its traffic map is smaller than its board"},
      {"pipe_off_the_board", "pipe 2 is off the board"},
      {"pipe_to_nowhere", "pipe 1 leads nowhere"},
      {"spawn_point_off_the_board", "spawn point 1 is off the board"},
      {"spawn_point_without_a_direction", "spawn point 1 has no direction"},
      {"tube_without_its_pipe", "tube 1 has no pipes"},
      {"unknown_goal", "it has no goal"}};
  for (const std::string& name : levelsIn("tests/levels/broken")) {
    ASSERT_TRUE(reasons.contains(name)) << name;
    const BotGame game(readLevelFile(SOURCE_DIR "/tests/levels/broken/" + name + ".json"), 1);
    EXPECT_FALSE(game.isUsable()) << name;
    EXPECT_THAT(game.errors().back(), HasSubstr(reasons.at(name))) << name;
  }
}

// Whatever the goal: without anything to do the level is won before the first move.
TEST(EveryKindOfGoal, MayBeReachedFromTheStart) {
  const std::string plain = R"(["......", "......", "......"])", dusty = R"(["dddddd", "dddddd"])";
  for (const auto& [kind, board] : std::map<std::string, std::string>{{"collector", plain},
                                                                      {"battle", plain},
                                                                      {"collect_container", plain},
                                                                      {"get_stuck", plain},
                                                                      {"find_hidden", plain},
                                                                      {"clean_cells", plain},
                                                                      {"spread_all", dusty},
                                                                      {"cross_line", plain},
                                                                      {"clean_tiles", plain}}) {
    const Value drawing =
        Json::parse(R"({"levelType": ")" + kind + R"(", "movesLimit": 5, "numberOfColors": 6,
        "collectorTargets": [{"code": "red", "count": 0}], "maxNumberOfTargets": 0, "saveBubble": [],
        "legend": {"d": "default dust"}, "board": )" +
                    board + "}");
    const BotGame game(LevelDrawing::toLevel(drawing), 1);
    ASSERT_TRUE(game.isUsable()) << kind;
    EXPECT_THAT(game.errors(), IsEmpty()) << kind;
    EXPECT_TRUE(game.isOver()) << kind;
    EXPECT_TRUE(game.result().isWon()) << kind;
    EXPECT_EQ(game.result().movesLeft, 5) << kind;
    EXPECT_FALSE(game.level().gameMode().isSoClose()) << kind;
  }
}

// The corpus: a small level for each special case of the format. It ends the same on every device and by
// every build; what a change of the rules moves here, it moves for players, too.

class GoldenLevels : public testing::TestWithParam<std::string> {};

TEST_P(GoldenLevels, EndAsTheyAlwaysDid) {
  const Value level = readLevelFile(SOURCE_DIR "/tests/levels/corpus/" + GetParam() + ".json");
  const Value expected = Content::readJson(SOURCE_DIR "/tests/levels/checksums.json")[GetParam()];
  std::string checksums;
  for (const Bot bot : {Bots::followHint, Bots::playAnything}) {
    const Measurement measurement = measure(level, {.games = 5, .threads = 2, .bot = bot});
    EXPECT_TRUE(measurement.isUsable);
    EXPECT_EQ(measurement.complaints.empty(), GetParam() != "stray_entries_are_left_out");
    for (const GameResult& game : measurement.games)
      EXPECT_NE(game.end, EndGameType::NONE);
    char text[20];
    std::snprintf(text, sizeof text, "%s%08llx", checksums.empty() ? "" : " ",
                  static_cast<unsigned long long>(measurement.checksum() >> 32));
    checksums += text;
  }
  EXPECT_EQ(checksums, expected.text()) << "tests/levels/checksums.json";
}

INSTANTIATE_TEST_SUITE_P(, GoldenLevels, testing::ValuesIn(levelsIn("tests/levels/corpus")), nameOfTest);

// The levels that players get.

class ShippedLevels : public testing::TestWithParam<std::string> {
 protected:
  const Value level = readLevelFile(SOURCE_DIR "/content/levels/" + GetParam() + ".json");
};

TEST_P(ShippedLevels, CanBeWon) {
  EXPECT_THAT(oversightsOf(SOURCE_DIR "/content/levels/" + GetParam() + ".json"), IsEmpty());
  const Measurement measurement = measure(level, {.games = 20, .threads = 2});
  EXPECT_TRUE(measurement.isUsable);
  EXPECT_THAT(measurement.complaints, IsEmpty());
  EXPECT_GE(measurement.won(), std::stoi(GetParam()) <= 5 ? 0.8 : 0.2);
}

// A game that is lost one move before it would have been won has come nearer than one that has hardly begun.
TEST_P(ShippedLevels, AreLostWithoutMoves) {
  const auto lose = [this](int moves) {
    Value shorter = level.clone();
    shorter.set("movesLimit", moves);
    BotGame game(shorter, 3);
    const GameResult result = game.play(Bots::followHint);
    const GameModeBase& mode = game.level().gameMode();
    EXPECT_EQ(result.end, EndGameType::END_GAME_LOSE_MOVE);
    EXPECT_EQ(result.stars, 0);
    EXPECT_EQ(mode.movesLeft(), 0);
    EXPECT_GT(mode.remainCount(), 0);
    EXPECT_GT(mode.targetValue(), 0);
    return mode.targetPercent();
  };
  Value longer = level.clone();
  longer.set("movesLimit", 500);
  const int moves = 500 - BotGame(longer, 3).play(Bots::followHint).movesLeft;
  ASSERT_GT(moves, 2) << "it is won almost at once";
  const double far = lose(1), near = lose(moves - 1);
  EXPECT_GE(far, 0);
  EXPECT_GT(near, far);
  EXPECT_LT(near, 1);
}

// What a tutorial shows, and the special that its text speaks of: the move must use it.
struct Lesson {
  ShownMove move;
  ObjectType named = ObjectType::NONE;
};

// The drops that match once the two have changed places, in the order of the board.
std::vector<const ItemModel*> matchOf(FieldModel& field, const ShownMove& move) {
  const auto swap = [&] { field.swap(*field.getCell(move.from), *field.getCell(move.to)); };
  std::vector<DropsComboData> matches;
  swap();
  ComboMaker::searchCombinations(field, {}, matches);
  std::set<int> cells;
  for (const DropsComboData& match : matches)
    cells.insert(match.cells.begin(), match.cells.end());
  std::vector<const ItemModel*> drops;
  for (const int cell : cells)
    drops.push_back(field.cellAt(cell).item);
  swap();
  return drops;
}

// Each of their seeds deals a board on which the tutorial can show its moves, and nothing else happens.
TEST_P(ShippedLevels, SuitTheTutorial) {
  constexpr ObjectType FIREFLY = ObjectType::FLY;
  const std::map<std::string, std::vector<Lesson>> tutorial{
      {"1", {{{{4, 22}, {4, 23}, {{3, 23}, {4, 23}, {5, 23}}}}}},
      {"2",
       {{{{3, 6}, {4, 6}, {{4, 6}, {4, 5}, {5, 5}, {5, 6}}}},
        {{{2, 6}, {3, 6}, {{3, 6}, {4, 6}, {5, 6}}}, FIREFLY}}},
      {"3", {{{{4, 26}, {4, 25}, {{3, 25}, {4, 25}, {5, 25}}}}}},
      {"4", {{{{4, 5}, {4, 6}, {{4, 5}, {4, 6}}}}}},
      {"7",
       {{{{3, 3}, {2, 3}, {{1, 3}, {2, 3}, {1, 4}, {2, 4}}}}, {{{1, 3}, {2, 3}, {{1, 3}, {2, 3}}}, FIREFLY}}},
      {"12", {{{{3, 20}, {3, 19}, {{3, 19}, {4, 19}, {5, 19}}}}}},
      {"16", {{{{5, 13}, {4, 13}, {{4, 12}, {4, 13}, {4, 14}}}}}}};
  const auto lessons = tutorial.find(GetParam());
  if (lessons == tutorial.end()) return;
  EXPECT_GE(level["seeds"].size(), 5u);
  for (const Value& seed : level["seeds"].items()) {
    SCOPED_TRACE(seed.toUint());
    BotGame game(level, seed.toUint());
    for (const auto& [move, named] : lessons->second) {
      FieldModel& field = game.level().field();
      ASSERT_TRUE(move.fits(field));
      const bool isMix = move.cells.size() == 2;
      const auto drops = isMix ? std::vector<const ItemModel*>{field.getItem(move.from.x, move.from.y),
                                                               field.getItem(move.to.x, move.to.y)}
                               : matchOf(field, move);
      EXPECT_EQ(drops.size(), move.cells.size()) << "no others match";
      EXPECT_TRUE(named == ObjectType::NONE || std::ranges::count(drops, named, &ItemModel::type) > 0);
      ASSERT_TRUE(game.swap(move.from, move.to));
    }
    EXPECT_TRUE(game.play(Bots::followHint).isWon());
  }
}

INSTANTIATE_TEST_SUITE_P(, ShippedLevels, testing::ValuesIn(levelsIn("content/levels")), nameOfTest);

// The program.

std::string run(const std::string& arguments, int expectedStatus) {
  std::string output;
  std::FILE* program = popen((LEVELCHECK " " + arguments + " 2>&1").c_str(), "r");
  for (int c = std::fgetc(program); c != EOF; c = std::fgetc(program))
    output += static_cast<char>(c);
  EXPECT_EQ(pclose(program), expectedStatus << 8) << output;
  return output;
}

TEST(Levelcheck, SaysTheSameOnAnyNumberOfThreads) {
  const auto checksum = [](const std::string& threads) {
    const std::string table =
        run("--games 12 --threads " + threads + " " SOURCE_DIR "/content/levels/2.json", 0);
    return table.substr(std::max(table.size(), std::size_t{20}) - 20);
  };
  const std::string alone = checksum("1");
  EXPECT_THAT(alone, testing::ContainsRegex("^[0-9a-f]{16}  -\n$"));
  EXPECT_EQ(checksum("5"), alone);
}

TEST(Levelcheck, FailsForUnusableLevels) {
  EXPECT_THAT(run("--games 1 " SOURCE_DIR "/tests/levels/broken/no_colours.json " SOURCE_DIR
                  "/content/levels/1.json " SOURCE_DIR "/no/such.json",
                  1),
              testing::AllOf(HasSubstr("unusable: The level cannot be played: it needs 1 to 8 colours"),
                             HasSubstr("unusable: cannot read")));
  EXPECT_THAT(run("--games 1 " SOURCE_DIR "/tests/levels/restless/drops_that_go_round.json", 1),
              HasSubstr("does not come to rest"));
  EXPECT_THAT(run("--gmaes 1", 2), HasSubstr("there is no option --gmaes"));
}

TEST(Levelcheck, PlaysAMovesLogAgain) {
  const std::string levelFile = SOURCE_DIR "/tests/content/levels/1.json";
  Value level = readLevelFile(levelFile);
  level.set("startBoosters", Value::list({"sb_fly", "sb_paint"}));
  BotGame game(level, 3000000000u);
  for (int i = 0; i < 5; ++i)
    EXPECT_TRUE(game.playMove(Bots::followHint));
  const Value log = game.level().movesLog().levelLog();
  const auto write = [](const Value& value) {
    const std::string file =
        fs::temp_directory_path() / ("ravelo-moves-log-" + std::to_string(getpid()) + ".json");
    std::ofstream(file) << Json::write(value);
    return file;
  };
  char checksum[17];
  std::snprintf(checksum, sizeof checksum, "%016llx",
                static_cast<unsigned long long>(game.result().checksum));
  const std::string file = write(log);
  for (const std::string& arguments : {file, file + " " + levelFile})
    EXPECT_THAT(run("--replay " + arguments, 0),
                testing::AllOf(HasSubstr("5 of 5 actions"), HasSubstr(checksum)));

  Value actions = log["actions"];
  actions.set(2, Json::parse(R"({"action": "swap", "from": [0, 0], "to": [0, 1]})"));
  write(log);
  EXPECT_THAT(run("--replay " + file, 1), HasSubstr("2 of 5 actions"));
  fs::remove(file);
}

}  // namespace
}  // namespace ravelo
