#include "levelcheck/Measure.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <mutex>
#include <thread>

#include "match3/board/FieldModel.h"
#include "match3/level/GameFieldData.h"
#include "match3/turn/Match3Logic.h"
#include "server/Content.h"

namespace ravelo {

namespace {

// Calls work(level) on every thread, each with a level object of its own.
template <class Work>
void onAllThreads(const Value& level, unsigned threads, Work work) {
  std::vector<std::jthread> workers;
  for (unsigned i = 1; i < threads; ++i)
    workers.emplace_back([own = level.clone(), &work] { work(own); });
  work(level);
}

int stepOf(int score) {
  return score >= 100000 ? 5000 : 1000;
}
int roundedScore(int score) {
  return std::max(score / stepOf(score), 1) * stepOf(score);
}

}  // namespace

// Measuring.

double Measurement::share(std::uint64_t count) const {
  return games.empty() ? 0 : static_cast<double>(count) / static_cast<double>(games.size());
}

double Measurement::won() const {
  return 1 - withStars(0);
}

double Measurement::withStars(int stars) const {
  return share(static_cast<std::uint64_t>(std::count_if(
      games.begin(), games.end(), [=](const GameResult& game) { return game.stars == stars; })));
}

double Measurement::movesLeft() const {
  double sum = 0, count = 0;
  for (const GameResult& game : games)
    if (game.isWon()) {
      sum += game.movesLeft;
      ++count;
    }
  return count > 0 ? sum / count : 0;
}

std::uint64_t Measurement::checksum() const {
  std::uint64_t sum = 0;
  for (const GameResult& game : games)
    sum = sum * 0x100000001b3 + game.checksum;
  return sum;
}

std::array<int, 3> Measurement::fittingStarPoints() const {
  std::vector<int> scores;
  for (const GameResult& game : games)
    if (game.isWon()) scores.push_back(game.score);
  if (scores.empty()) return {};
  std::sort(scores.begin(), scores.end());
  const auto fromTop = [&scores](std::size_t place) {
    return roundedScore(scores[scores.size() - std::clamp(place, std::size_t{1}, scores.size())]);
  };
  // Each star wants more than the one before, also where few win or all win alike.
  const int three = fromTop(std::min(games.size() / 5, scores.size() / 4));
  const int two = std::min(fromTop(scores.size() / 2), three - stepOf(three));
  return {std::min(fromTop(scores.size() * 9 / 10), two - stepOf(two)), two, three};
}

Value readLevelFile(const std::filesystem::path& file) {
  return Content::readLevel(file)["settings"];
}

Measurement measure(const Value& level, const Effort& effort) {
  Measurement result;
  result.kind = level["levelType"].toText();
  const BotGame first(level, 1);
  result.isUsable = first.isUsable();
  std::vector<std::string> complaints = first.errors();
  if (result.isUsable) {
    result.games.resize(effort.games);
    std::atomic<std::uint32_t> next = 0;
    std::atomic<std::int64_t> microseconds = 0;
    std::mutex mutex;
    onAllThreads(level, effort.threads, [&](const Value& own) {
      for (std::uint32_t i = next++; i < effort.games; i = next++) {
        const auto start = std::chrono::steady_clock::now();
        BotGame game(own, i + 1);
        result.games[i] = game.play(effort.bot);
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
        microseconds += std::llround(time.count());
        const std::lock_guard lock(mutex);
        complaints.insert(complaints.end(), game.errors().begin(), game.errors().end());
        result.comesToRest &= !game.level().gdata().fallError;
        if (!game.isOver())
          complaints.push_back("The player was at a loss with seed " + std::to_string(i + 1));
      }
    });
    result.milliseconds = static_cast<double>(microseconds) / 1000 / std::max(effort.games, 1u);
  }
  for (const std::string& complaint : complaints)
    if (std::find(result.complaints.begin(), result.complaints.end(), complaint) == result.complaints.end())
      result.complaints.push_back(complaint);
  return result;
}

std::vector<std::optional<int>> movesToWin(const Value& level, const Effort& effort,
                                           const std::vector<double>& shares) {
  // The player doesn't look at the moves that are left: with more of them the games only go on.
  constexpr int PATIENCE = 4;
  Value longer = level.clone();
  const int limit = PATIENCE * level["movesLimit"].toInt();
  longer.set("movesLimit", limit);
  const Measurement measurement = measure(longer, effort);
  std::vector<int> moves;
  for (const GameResult& game : measurement.games)
    if (game.isWon()) moves.push_back(limit - game.movesLeft);
  std::sort(moves.begin(), moves.end());

  std::vector<std::optional<int>> result;
  for (const double share : shares) {
    const auto wins =
        static_cast<std::size_t>(std::ceil(share * static_cast<double>(measurement.games.size())));
    result.push_back(wins > 0 && wins <= moves.size() ? std::optional(moves[wins - 1]) : std::nullopt);
  }
  return result;
}

// Seeds.

bool Wish::isFulfilled(const Value& level, std::uint32_t seed) const {
  BotGame game(level, seed);
  if (!game.isUsable()) return false;
  for (const Drop& wanted : drops) {
    const FieldModel& field = game.level().field();
    const ItemModel* drop = field.getItem(wanted.cell.x, wanted.cell.y);
    if (!drop || (nameOf(drop->color) != wanted.name && nameOf(drop->type) != wanted.name)) return false;
  }
  const bool shown = std::all_of(moves.begin(), moves.end(), [&game](const ShownMove& move) {
    return move.fits(game.level().field()) && game.swap(move.from, move.to);
  });
  return shown && game.play(Bots::followHint).isWon();
}

std::vector<std::uint32_t> findSeeds(const Value& level, const Wish& wish, std::size_t count,
                                     unsigned threads) {
  constexpr std::uint32_t LAST = 10'000'000, BLOCK = 2000;
  std::vector<std::uint32_t> seeds;
  for (std::uint32_t first = 1; first < LAST && seeds.size() < count; first += BLOCK) {
    std::atomic<std::uint32_t> next = first;
    std::mutex mutex;
    onAllThreads(level, threads, [&](const Value& own) {
      for (std::uint32_t seed = next++; seed < first + BLOCK; seed = next++) {
        if (!wish.isFulfilled(own, seed)) continue;
        const std::lock_guard lock(mutex);
        seeds.push_back(seed);
      }
    });
  }
  std::sort(seeds.begin(), seeds.end());
  seeds.resize(std::min(seeds.size(), count));
  return seeds;
}

}  // namespace ravelo
