#include <algorithm>
#include <cstdio>
#include <iostream>
#include <stdexcept>
#include <thread>

#include "base/Json.h"
#include "base/Text.h"
#include "levelcheck/Measure.h"
#include "levelcheck/Oversights.h"
#include "match3/level/LevelInfo.h"
#include "match3/modes/GameModeBase.h"
#include "match3/turn/Match3Logic.h"
#include "server/Content.h"

namespace ravelo {
namespace {

constexpr const char* HELP = R"(Plays levels and tells how they feel, before anybody has drawn them.

  levelcheck [OPTION...] LEVEL.json...

Every level is played with the seeds 1, 2, 3 ... by a player who follows the hints. One line a level:
the file, the kind of its goal, games played, share of games won, moves left (mean of the won games), share of
games that end with one, two and three stars, milliseconds a game takes on one core, a checksum over all final
boards and scores, and what the reader complains about. The checksum depends on the level and the rules alone:
not on the machine, the build or the number of threads.

  --games N         plays N games a level instead of 1000
  --threads N       uses N threads instead of one for each core
  --player NAME     "hint" follows the hints, "random" plays any legal move
  --advise          also tells how many moves would win which share of games, and proposes "starPoints": one star
                    for nine winners in ten, two for every other, three for one game in five

  levelcheck --replay LOG.json [LEVEL.json]

Plays a moves log again, as the game saves it and sends it with reports. Of several levels in a log it is the
last one. A log without its level needs the level file.

  levelcheck --find-seeds N [--drop "X,Y NAME"]... [--show "FROM TO CELL..."]... LEVEL.json

Finds the first N seeds whose first board suits a tutorial, ready for the level's "seeds". --drop wants a colour
or a kind of drop in a cell. --show wants a move that can be shown, with the cells where the match will stand or
the two specials that mix; each is looked at once the moves before it have been played. After that, whoever
follows the hints wins. Cells are columns and rows of the whole board, counted from 0:

  levelcheck --find-seeds 5 --show "3,6 4,6  4,6 4,5 5,5 5,6" content/levels/2.json

The exit status is 1 when a level is unusable or its drops fall for ever, a log doesn't fit its level, or too few
seeds are found, and 2 when the command makes no sense.
)";

struct UsageError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct Command {
  Effort effort{.threads = std::max(std::thread::hardware_concurrency(), 1u)};
  bool help = false, advise = false;
  std::string log;  // to be replayed
  std::uint32_t seeds = 0;
  Wish wish;
  std::vector<std::string> files;
};

std::uint32_t countOf(const std::string& text) {
  const int number = Text::leadingInt(text);
  if (number < 1 || std::to_string(number) != text) throw UsageError("\"" + text + "\" is no count");
  return static_cast<std::uint32_t>(number);
}

// "3,6 4,6": one cell after the other; the rest of the text stays.
std::vector<FieldCoord> takeCells(std::string& text) {
  std::vector<FieldCoord> cells;
  int x = 0, y = 0, length = 0;
  while (std::sscanf(text.c_str(), " %d,%d%n", &x, &y, &length) == 2) {
    cells.push_back({x, y});
    text.erase(0, static_cast<std::size_t>(length));
  }
  text.erase(0, std::min(text.find_first_not_of(' '), text.size()));
  return cells;
}

Wish::Drop dropOf(std::string text) {
  const std::vector<FieldCoord> cells = takeCells(text);
  if (cells.size() != 1 || text.empty()) throw UsageError("--drop wants a cell and a name: \"4,6 red\"");
  return {cells[0], text};
}

ShownMove moveOf(std::string text) {
  const std::vector<FieldCoord> cells = takeCells(text);
  if (cells.size() < 4 || !text.empty())
    throw UsageError("--show wants two cells and those of the match: \"3,6 4,6  3,6 4,6 5,6\"");
  return {cells[0], cells[1], {cells.begin() + 2, cells.end()}};
}

Command parse(const std::vector<std::string>& arguments) {
  Command command;
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    const std::string& option = arguments[i];
    const auto value = [&]() -> const std::string& {
      if (++i == arguments.size()) throw UsageError(option + " wants a value");
      return arguments[i];
    };
    if (option == "--help" || option == "-h") {
      command.help = true;
    } else if (option == "--games") {
      command.effort.games = countOf(value());
    } else if (option == "--threads") {
      command.effort.threads = std::min(countOf(value()), 256u);
    } else if (option == "--player") {
      const std::string& name = value();
      if (name != "hint" && name != "random") throw UsageError("there is no player \"" + name + "\"");
      command.effort.bot = name == "hint" ? Bots::followHint : Bots::playAnything;
    } else if (option == "--advise") {
      command.advise = true;
    } else if (option == "--replay") {
      command.log = value();
    } else if (option == "--find-seeds") {
      command.seeds = countOf(value());
    } else if (option == "--drop") {
      command.wish.drops.push_back(dropOf(value()));
    } else if (option == "--show") {
      command.wish.moves.push_back(moveOf(value()));
    } else if (option.starts_with("--")) {
      throw UsageError("there is no option " + option);
    } else {
      command.files.push_back(option);
    }
  }
  if (command.help) return command;
  if (command.files.empty() && command.log.empty()) throw UsageError("which level?");
  if (command.files.size() > 1 && (command.seeds || !command.log.empty()))
    throw UsageError("only one level at a time");
  return command;
}

// Measuring.

void print(const std::string& file, int width, const Measurement& level) {
  std::string complaints;
  for (const std::string& complaint : level.complaints)
    complaints += (complaints.empty() ? "" : "; ") + complaint;
  if (!level.isUsable) {
    std::printf("%-*s  %-17s  unusable: %s\n", width, file.c_str(), level.kind.c_str(), complaints.c_str());
    return;
  }
  std::printf("%-*s  %-17s %6zu %5.1f%% %6.1f %5.1f%% %5.1f%% %5.1f%% %7.2f  %016llx  %s\n", width,
              file.c_str(), level.kind.c_str(), level.games.size(), 100 * level.won(), level.movesLeft(),
              100 * level.withStars(1), 100 * level.withStars(2), 100 * level.withStars(3),
              level.milliseconds, static_cast<unsigned long long>(level.checksum()),
              complaints.empty() ? "-" : complaints.c_str());
}

void advise(const Value& level, const Measurement& measurement, const Effort& effort) {
  const std::vector<double> shares{0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 0.95};
  const std::vector<std::optional<int>> moves = movesToWin(level, effort, shares);
  std::printf("  moves to win:");
  for (std::size_t i = 0; i < shares.size(); ++i)
    std::printf("  %.0f%% %s", 100 * shares[i], moves[i] ? std::to_string(*moves[i]).c_str() : "-");
  const auto [one, two, three] = measurement.fittingStarPoints();
  std::printf("\n  \"starPoints\": [%d, %d, %d],\n", one, two, three);
}

int measureAll(const Command& command) {
  std::size_t longest = 5;
  for (const std::string& file : command.files)
    longest = std::max(longest, file.size());
  const int width = static_cast<int>(longest);
  std::printf("%-*s  %-17s %6s %6s %6s %6s %6s %6s %7s  %-16s  %s\n", width, "level", "kind", "games", "won",
              "left", "*", "**", "***", "ms", "checksum", "complaints");
  bool allSound = true;
  for (const std::string& file : command.files) {
    Value level;
    Measurement measurement;
    try {
      level = readLevelFile(file);
      measurement = measure(level, command.effort);
      const auto oversights = oversightsOf(file);
      measurement.complaints.insert(measurement.complaints.end(), oversights.begin(), oversights.end());
    } catch (const std::runtime_error& error) {
      measurement.complaints = {error.what()};
    }
    print(file, width, measurement);
    if (command.advise && measurement.isUsable) advise(level, measurement, command.effort);
    std::fflush(stdout);
    allSound &= measurement.isUsable && measurement.comesToRest;
  }
  return allSound ? 0 : 1;
}

// Replaying.

int replay(const Command& command) {
  const Value log = Content::readJson(command.log);
  const Value levels = log.has("levelsLog") ? log["levelsLog"] : log;
  const Value game = levels.isList() && levels.size() > 0 ? levels[levels.size() - 1] : levels;
  Value level = log["levelObject"].isMap() ? log["levelObject"].clone()
                                           : MovesLog::unpackLevelData(log["levelData"].text());
  if (!command.files.empty()) level = readLevelFile(command.files[0]);
  if (!level.isMap()) throw std::runtime_error(command.log + ": the log holds no level; name its file");
  // Facts of the attempt: the level may have been made easier.
  for (const char* key : {"repeat", "complete", "lastLevel", "usePlayerHelp", "startBoosters"})
    level.set(key, game[key]);

  BotGame bot(level, game["randomSeed"].toUint());
  std::size_t played = 0;
  const std::size_t count = game["actions"].size();
  while (bot.isUsable() && played < count && bot.playLogged(game["actions"][played]))
    ++played;
  for (const std::string& error : bot.errors())
    std::cout << error << "\n";
  if (!bot.isUsable()) return 1;

  const GameResult result = bot.result();
  std::printf("level %d, seed %u: %zu of %zu actions, %s, score %d, goal %d of %d, checksum %016llx\n",
              game["level"].toInt(), game["randomSeed"].toUint(), played, count,
              bot.isOver() ? std::string(nameOf(result.end)).c_str() : "not over", result.score,
              bot.level().gameMode().currentCount(), bot.level().gameMode().targetCount(),
              static_cast<unsigned long long>(result.checksum));
  if (played == count) return 0;
  std::cout << "This one doesn't fit the board: " << Json::write(game["actions"][played]) << "\n";
  return 1;
}

// Seeds.

int search(const Command& command) {
  const auto seeds =
      findSeeds(readLevelFile(command.files[0]), command.wish, command.seeds, command.effort.threads);
  Value list = Value::list();
  for (const std::uint32_t seed : seeds)
    list.push(seed);
  std::cout << "\"seeds\": " << Json::write(list) << "\n";
  return seeds.size() == command.seeds ? 0 : 1;
}

int run(const std::vector<std::string>& arguments) {
  try {
    const Command command = parse(arguments);
    if (command.help) {
      std::cout << HELP;
      return 0;
    }
    if (!command.log.empty()) return replay(command);
    return command.seeds ? search(command) : measureAll(command);
  } catch (const UsageError& error) {
    std::cerr << "levelcheck: " << error.what() << " (--help tells more)\n";
    return 2;
  } catch (const std::exception& error) {
    std::cerr << "levelcheck: " << error.what() << "\n";
    return 1;
  }
}

}  // namespace
}  // namespace ravelo

int main(int count, char** arguments) {
  return ravelo::run({arguments + 1, arguments + count});
}
