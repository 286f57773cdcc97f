// A level on the screen: what a frame of a busy board takes, the way into a level, and memory.
//
// CPU is the time of the game's thread. Without a window the renderer only counts, so it is the time up to
// the first call to the graphics driver.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <memory>
#include <vector>

#include "Game.h"
#include "board/figures/BusyBoard.h"
#include "engine/level/LocationList.h"
#include "platform/display/Stage.h"
#include "platform/display/TouchRouter.h"
#include "platform/sound/MixerPlayer.h"
#include "screens/map/MapCoinsPanelSB.h"
#include "screens/map/MapContainer.h"
#include "screens/map/MapLivesPanelSB.h"
#include "ui/characters/Character.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

constexpr double MEGABYTE = 1 << 20;

double heap() {
  const auto use = mallinfo2();
  return static_cast<double>(use.uordblks + use.hblkhd) / MEGABYTE;
}

// Runs frames and tells the most that one of them needed.
template <class Frame>
void measure(benchmark::State& state, const Game& game, Frame frame) {
  double longest = 0;
  int drawCalls = 0, quads = 0;
  for (auto _ : state) {
    const double before = threadMilliseconds();
    frame();
    longest = std::max(longest, threadMilliseconds() - before);
    drawCalls = std::max(drawCalls, game.frame().drawCalls);
    quads = std::max(quads, game.frame().quads);
  }
  state.counters["longest"] = longest;
  state.counters["drawCalls"] = drawCalls;
  state.counters["quads"] = quads;
}

void busyBoard(benchmark::State& state) {
  Game game(false);
  BusyBoard board(*game.device);
  measure(state, game, [&] { board.turn(); });
}
BENCHMARK(busyBoard)->Unit(benchmark::kMillisecond);

// The whole game screen, with nothing but moves.
void playedLevel(benchmark::State& state) {
  Game game(false);
  const int level = static_cast<int>(state.range(0));
  game.player->begin(level);
  measure(state, game, [&] { game.play(level); });
}
BENCHMARK(playedLevel)->ArgName("level")->Arg(1)->Arg(12)->Arg(18)->Unit(benchmark::kMillisecond);

// The map of a world in which all levels but the last are won.
MapContainer& openMap(Game& game, int world) {
  auto& map = LocationList::getInstance();
  map.initList(CommonVariables::Locations());
  auto& user = Framework::user();
  user.setLevel(map.lastWorldLevel(world));
  user.currentWorld = world;
  for (int level = map.firstWorldLevel(world); level < user.Level(); ++level)
    Userlevels::winLevel(level, 1, 3, 0, 0, 0);
  auto& container = MapContainer::getInstance();
  container.show();
  MapLivesPanelSB::getInstance().show();
  MapCoinsPanelSB::getInstance().show();
  while (!container.getRoadPoint(user.Level()))
    game.device->turn();
  for (int turn = 0; turn < 60; ++turn)
    game.device->turn();
  return container;
}

// Up and down, with all that moves there.
void scrolledMap(benchmark::State& state) {
  Game game(false);
  openMap(game, static_cast<int>(state.range(0)));
  int turns = 0;
  measure(state, game, [&] {
    const double notches = turns++ / 60 % 2 == 0 ? -0.5 : 0.5;
    game.device->touches().push(
        {.kind = PointerInput::Kind::WHEEL, .position = {640, 360}, .notches = notches});
    game.device->turn();
  });
}
BENCHMARK(scrolledMap)->ArgName("world")->DenseRange(1, 4)->Unit(benchmark::kMillisecond);

// Coming back from a level. Wanted: less than 50 ms.
void mapStart(benchmark::State& state) {
  Game game(false);
  auto& container = openMap(game, 1);
  measure(state, game, [&] {
    container.rebuild();
    game.device->turn();
  });
}
BENCHMARK(mapStart)->Unit(benchmark::kMillisecond);

// An empty stage, and one with the whole cast cheering on it. Wanted: at most 0.3 ms between them.
void cast(benchmark::State& state) {
  Game game(false);
  if (state.range(0))
    for (const auto animal : {Character::CAT, Character::PIG, Character::LION}) {
      const auto character = std::make_shared<Character>(animal);
      Framework::stageStarling()->addChild(character);
      character->setPosition(400, 600);
      character->mime(Reactions::PRAISE_9);
    }
  measure(state, game, [&] { game.device->turn(); });
}
BENCHMARK(cast)->ArgName("isThere")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Wanted: less than half a second.
void levelStart(benchmark::State& state) {
  Game game(state.range(0));
  int level = 0;
  double longest = 0;
  for (auto _ : state) {
    const auto before = std::chrono::steady_clock::now();
    game.player->begin(level++ % 20 + 1);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - before;
    longest = std::max(longest, time.count());
    state.PauseTiming();
    GameField::getInstance().hide();
    game.device->turn();
    state.ResumeTiming();
  }
  state.counters["longest"] = longest;
}
BENCHMARK(levelStart)->ArgName("window")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(20);

// The game's own heap after all sounds have been decoded and a level was played, and its textures. The memory
// of a graphics driver doesn't count.
void memory(benchmark::State& state) {
  Game game(false);
  Notices notices;
  const auto player = MixerPlayer::open(notices);
  std::vector<std::shared_ptr<Sound>> sounds;
  const double before = heap();
  for (const auto& file : std::filesystem::recursive_directory_iterator(BINARY_DIR "/sounds")) {
    if (!file.is_regular_file()) continue;
    auto bytes = *Folder(file.path().parent_path()).read(file.path().filename().string());
    const bool isMusic = file.path().parent_path().filename() == SoundManager::COLLECTION_MUSIC;
    sounds.push_back(isMusic ? player->openMusic(std::move(bytes)) : player->decode(bytes));
    player->play(sounds.back());
  }
  state.counters["soundsMB"] = heap() - before;
  game.player->begin(12);
  for (auto _ : state)
    game.play(12);
  state.counters["heapMB"] = heap();
  state.counters["texturesMB"] = static_cast<double>(game.frame().textureBytes) / MEGABYTE;
}
BENCHMARK(memory)->Iterations(3000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace ravelo
