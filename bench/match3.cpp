// A move of a full collector level, and how it compares with the barest match-3 loop there can be.
//
// The whole move picks one of all legal swaps and plays it out: specials, cascades, goals, score and every
// record that the screen would show. It may take ten times as long as the bare one.
#include <benchmark/benchmark.h>

#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "match3/actions/ActionAnimator.h"
#include "match3/board/FieldModel.h"
#include "match3/events/Match3EventDispatcher.h"
#include "match3/hints/DropsMoveHelper.h"
#include "match3/level/LevelConfig.h"
#include "match3/level/LevelInfo.h"
#include "match3/log/MovesLog.h"
#include "match3/random/SeededRand.h"
#include "match3/turn/Match3Logic.h"

namespace ravelo {
namespace {

constexpr int SIZE = 9;
constexpr int COLORS = 6;

// Lines of three, gravity and new drops; nothing else.
class BareBoard {
 public:
  explicit BareBoard(std::uint32_t seed) : _state(88172645463325252u + seed) { fill(); }

  void playMove() {
    _swaps.clear();
    for (int y = 0; y < SIZE; ++y)
      for (int x = 0; x < SIZE; ++x) {
        if (x + 1 < SIZE) trySwap({x, y, x + 1, y});
        if (y + 1 < SIZE) trySwap({x, y, x, y + 1});
      }
    if (_swaps.empty()) return fill();
    swap(_swaps[random(static_cast<std::uint32_t>(_swaps.size()))]);
    while (clearLines()) {
    }
  }

 private:
  struct Swap {
    int x, y, toX, toY;
  };

  std::uint32_t random(std::uint32_t n) {
    _state ^= _state << 13;
    _state ^= _state >> 7;
    _state ^= _state << 17;
    return static_cast<std::uint32_t>((_state >> 32) * n >> 32);
  }
  std::uint8_t& at(int x, int y) { return _cells[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)]; }
  void swap(const Swap& move) { std::swap(at(move.x, move.y), at(move.toX, move.toY)); }

  bool isInLine(int x, int y) {
    const std::uint8_t color = at(x, y);
    int row = 1, column = 1;
    for (int i = x - 1; i >= 0 && at(i, y) == color; --i)
      ++row;
    for (int i = x + 1; i < SIZE && at(i, y) == color; ++i)
      ++row;
    for (int i = y - 1; i >= 0 && at(x, i) == color; --i)
      ++column;
    for (int i = y + 1; i < SIZE && at(x, i) == color; ++i)
      ++column;
    return row >= 3 || column >= 3;
  }
  void trySwap(const Swap& move) {
    if (at(move.x, move.y) == at(move.toX, move.toY)) return;
    swap(move);
    if (isInLine(move.x, move.y) || isInLine(move.toX, move.toY)) _swaps.push_back(move);
    swap(move);
  }
  bool clearLines() {
    std::array<std::array<bool, SIZE>, SIZE> hit{};
    bool any = false;
    for (int y = 0; y < SIZE; ++y)
      for (int x = 0; x < SIZE; ++x)
        if (isInLine(x, y)) hit[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)] = any = true;
    if (!any) return false;
    for (int x = 0; x < SIZE; ++x) {
      int bottom = SIZE - 1;
      for (int y = SIZE - 1; y >= 0; --y)
        if (!hit[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)]) at(x, bottom--) = at(x, y);
      while (bottom >= 0)
        at(x, bottom--) = static_cast<std::uint8_t>(random(COLORS));
    }
    return true;
  }
  void fill() {
    for (auto& row : _cells)
      for (std::uint8_t& cell : row)
        cell = static_cast<std::uint8_t>(random(COLORS));
    while (clearLines()) {
    }
  }

  std::uint64_t _state;
  std::array<std::array<std::uint8_t, SIZE>, SIZE> _cells{};
  std::vector<Swap> _swaps;
};

// Somebody who plays one collector level after the other, fifty moves each.
class Player {
 public:
  explicit Player(std::uint32_t seed) : _seed(seed), _random(seed) { startLevel(); }

  bool needsLevel() const { return _moves == MOVES; }
  void startLevel() {
    auto config = std::make_unique<LevelConfig>();
    config->levelVariant.type = LevelType::COLLECTOR;
    config->levelVariant.movesLimit = MOVES + 1;
    config->levelVariant.collectorTargets = {{10001, 10000}, {10002, 10000}, {10003, 10000}};
    config->numberOfItemColors = COLORS;
    config->tileMap.assign(SIZE, std::vector<std::vector<int>>(SIZE, {traits(ObjectType::DEFAULT).code}));
    config->accelerationMap.assign(SIZE, std::vector<Direction>(SIZE, Direction::DOWN));
    for (int x = 0; x < SIZE; ++x) {
      SpawnPointData& point = config->spawnPoints.emplace_back();
      point.coordinate = {x, 0};
      point.normal = Normal{0, 1};
    }
    _level = std::make_unique<Match3Logic>(std::move(config), LevelInfo(), _events, _log,
                                           SeedSource{.strongRandomSeed = ++_seed});
    _level->init();
    _level->startAutoFalling();
    _moves = 0;
  }

  void playMove() {
    _level->moveHelper().getLegalSwaps(_swaps);
    const DropsBaseData& swap = _swaps[_random.nextInt(static_cast<std::uint32_t>(_swaps.size()))];
    FieldModel& field = _level->field();
    _level->makeSwap(*field.getCell(swap.moveFrom)->item, *field.getCell(swap.moveTo)->item);
    ++_moves;
  }

 private:
  static constexpr int MOVES = 50;

  std::uint32_t _seed;
  SeededRand _random;
  Match3EventDispatcher _events;
  MovesLog _log{_events};
  std::unique_ptr<Match3Logic> _level;
  std::vector<DropsBaseData> _swaps;
  int _moves = 0;
};

std::uint32_t seedOf(const benchmark::State& state) {
  return 1 + 100000 * static_cast<std::uint32_t>(state.thread_index());
}

void bareMove(benchmark::State& state) {
  BareBoard board(seedOf(state));
  for (auto _ : state)
    board.playMove();
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(bareMove)->UseRealTime();
BENCHMARK(bareMove)->Threads(8)->UseRealTime();  // what the machine has to give

void wholeMove(benchmark::State& state) {
  Player player(seedOf(state));
  for (auto _ : state) {
    if (player.needsLevel()) {
      state.PauseTiming();
      player.startLevel();
      state.ResumeTiming();
    }
    player.playMove();
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(wholeMove)->UseRealTime();
BENCHMARK(wholeMove)->Threads(8)->UseRealTime();

}  // namespace
}  // namespace ravelo
