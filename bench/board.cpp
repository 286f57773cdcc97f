// A level on the screen: what a frame of a busy board takes, the way into a level, and memory.
//
// CPU is the time of the game's thread. Without a window the renderer only counts, so it is the time up to
// the first call to the graphics driver.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "board/figures/BusyBoard.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Run.h"
#include "engine/level/GameModelConfig.h"
#include "engine/level/Userlevels.h"
#include "engine/player/FwUser.h"
#include "engine/setup/GameData.h"
#include "engine/start/Message.h"
#include "match3/hints/DropsMoveHelper.h"
#include "platform/graphics/Renderer.h"
#include "platform/graphics/Window.h"
#include "platform/sound/MixerPlayer.h"
#include "screens/game/AnimationsPrimaryStarling.h"
#include "screens/game/GameField.h"
#include "screens/game/GoalDialogs.h"
#include "ui/sound/SoundManager.h"

namespace ravelo {
namespace {

constexpr double MEGABYTE = 1 << 20;

double heap() {
  const auto use = mallinfo2();
  return static_cast<double>(use.uordblks + use.hblkhd) / MEGABYTE;
}

// A run with everything that was built, as it is when the player is ready.
class Game {
 public:
  explicit Game(bool hasWindow) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    DeviceParts parts;
    parts.files = Files::below(std::filesystem::temp_directory_path() / "ravelo_bench");
    parts.files.installed = Folder(BINARY_DIR);
    parts.clock = std::make_unique<HandClock>();
    parts.identity = std::make_unique<SimulatorIdentity>();
    if (hasWindow) parts.window = Window::open({.title = "Ravelo", .width = 1280, .height = 720});
    device = std::make_unique<Device>(std::move(parts));
    device->resize(1280, 720);
    _run = std::make_unique<Run>(*device);
    Framework::initialize();
    turns(3);
    GameData::init();
    CommonVariables::initializeVariables();
    Message::setDialogs([](const auto&...) { return true; });  // there is no server
    for (const auto pack : {"packs/ingame.pack", "packs/dialogs.pack"})
      Framework::assetManager().addPack(Folder(BINARY_DIR).read(pack).value_or(""));
    AnimationsPrimaryStarling::getInstance().show();
  }

  void turns(int count) {
    while (count-- > 0)
      device->turn();
  }
  // Up to the first frame that shows its board.
  void begin(int level) {
    Framework::user().setLastLevel(level);
    GameField::getInstance().show();
    GameField::getInstance().startGame(*Userlevels::getLevelInfo(level), [] {});
    turns(1);
  }
  void closeGoal() {
    turns(60);
    MenuLevelInfoSB::getInstance().onCloseClicked();
  }
  // The best swap, once the board is at rest.
  void play() {
    Match3Logic& level = *GameModelConfig::logic();
    if (!GameModelConfig::isLoaded() || !level.animator().isEmptyAnimations()) return;
    if (const auto move = level.moveHelper().getBestPossibleMove())
      level.makeSwap(*level.field().getItem(move->moveFrom.x, move->moveFrom.y),
                     *level.field().getItem(move->moveTo.x, move->moveTo.y));
  }
  Renderer::Statistics frame() const { return device->renderer().statistics(); }

  std::unique_ptr<Device> device;

 private:
  std::unique_ptr<Run> _run;
};

// The most that one frame needed.
class Most {
 public:
  void add(const Renderer::Statistics& frame) {
    _calls = std::max(_calls, frame.drawCalls);
    _quads = std::max(_quads, frame.quads);
  }
  void tell(benchmark::State& state) const {
    state.counters["drawCalls"] = _calls;
    state.counters["quads"] = _quads;
  }

 private:
  int _calls = 0, _quads = 0;
};

void busyBoard(benchmark::State& state) {
  Game game(state.range(0));
  BusyBoard board(*game.device);
  Most most;
  for (auto _ : state) {
    board.turn();
    most.add(game.frame());
  }
  most.tell(state);
}
BENCHMARK(busyBoard)->ArgName("window")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// A frame of the whole game screen while moves are played without a pause.
void playedLevel(benchmark::State& state) {
  Game game(false);
  const int level = static_cast<int>(state.range(0));
  game.begin(level);
  game.closeGoal();
  Most most;
  for (auto _ : state) {
    game.play();
    game.turns(1);
    most.add(game.frame());
  }
  most.tell(state);
}
BENCHMARK(playedLevel)->ArgName("level")->Arg(1)->Arg(12)->Arg(18)->Unit(benchmark::kMillisecond);

// Wanted: less than half a second.
void levelStart(benchmark::State& state) {
  Game game(state.range(0));
  int level = 0;
  for (auto _ : state) {
    game.begin(level++ % 20 + 1);
    state.PauseTiming();
    GameField::getInstance().hide();
    game.turns(1);
    state.ResumeTiming();
  }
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
  game.begin(12);
  game.closeGoal();
  for (auto _ : state) {
    game.play();
    game.turns(1);
  }
  state.counters["heapMB"] = heap();
  state.counters["texturesMB"] = static_cast<double>(game.frame().textureBytes) / MEGABYTE;
}
BENCHMARK(memory)->Iterations(3000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace ravelo
