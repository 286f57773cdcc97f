#include "ui/sound/SoundManager.h"

#include <algorithm>
#include <utility>

#include "base/MathUtils.h"
#include "engine/core/Run.h"
#include "engine/log/Debug.h"
#include "platform/loop/Device.h"
#include "ui/resources/ResourcesConfig.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr std::string_view PARALLEL = "parallel";
constexpr int MAX_COPIES = 32;
constexpr double COPY_VOLUME = 0.63;  // 4 dB less: many at once are a crowd, not a roar

std::string fileOf(std::string_view collection, std::string_view name) {
  return std::string(collection).append("|").append(name);
}
std::string keyOf(std::string_view collection, std::string_view name, std::string_view instance) {
  return fileOf(collection, name).append("|").append(instance.empty() ? name : instance);
}
bool isParallel(std::string_view instance) {
  return instance.find(PARALLEL) != instance.npos;
}

int delayOf(double min, double max) {
  min = std::max(min, 0.0);
  max = std::max(max, min);
  return min == max ? static_cast<int>(min) : MathUtils::rand(min, max);
}

SoundManager& self() {
  return Run::get<SoundManager>();
}

}  // namespace

SoundManager::SoundManager() : _isSuspended(!Run::device().isActive()) {
  const auto suspend = [this](bool isSuspended) {
    return listener([this, isSuspended](const Event&) {
      _isSuspended = isSuspended;
      applyVolumes();
    });
  };
  Run::device().addEventListener(Device::DEACTIVATE, suspend(true));
  Run::device().addEventListener(Device::ACTIVATE, suspend(false));
}

void SoundManager::play(std::string_view collection, std::string_view name, const Options& options) {
  if (collection.empty() || name.empty() || name == SoundNames::SILENCE) return;
  if (options.minDelay <= 0 && options.maxDelay <= 0) return self().start(collection, name, options);

  const auto playLater = [collection = std::string(collection), name = std::string(name),
                          instance = std::string(options.instance), options] {
    auto later = options;
    later.instance = instance;
    self().start(collection, name, later);
  };
  Run::device().timers().callAfter(delayOf(options.minDelay, options.maxDelay), self().alive(playLater));
}

void SoundManager::playLooped(std::string_view collection, std::string_view name, double seconds,
                              std::string_view instance, bool restart) {
  play(collection, name, {.instance = instance, .loop = ENDLESS, .restart = restart});
  const auto stopIt = [collection = std::string(collection), name = std::string(name),
                       instance = std::string(instance)] { stop(collection, name, instance); };
  Run::device().timers().callAfter(static_cast<std::int64_t>(seconds * 1000), self().alive(stopIt));
}

void SoundManager::start(std::string_view collection, std::string_view name, const Options& options) {
  auto key = keyOf(collection, name, options.instance);
  double volume = 1;
  const bool canDouble = isParallel(options.instance);
  if (canDouble && _playing.contains(key)) {
    int copy = 2;
    while (copy < options.maxParallelSounds && _playing.contains(key + std::to_string(copy)))
      ++copy;
    if (copy >= options.maxParallelSounds) return;
    key += std::to_string(copy);
    volume = COPY_VOLUME;
  }

  auto& recording = _recordings[fileOf(collection, name)];
  switch (recording.state) {
    case State::UNKNOWN:
      load(collection, name, recording);
      [[fallthrough]];
    case State::LOADING:
      // One with an instance of its own belongs to something that will be over by then.
      if (options.instance.empty() || options.instance == name) recording.waitingLoop = options.loop;
      return;
    case State::READY:
      if (options.restart) stopKey(key);
      if (!_playing.contains(key))
        startOn(key, {std::string(collection), volume}, recording.sound, options.loop);
      return;
    case State::MISSING:
      return;
  }
}

void SoundManager::startOn(const std::string& key, Playing playing, const std::shared_ptr<Sound>& sound,
                           int loop) {
  playing.channel =
      Run::device().sound().play(sound, loop, volumeOf(playing), alive([this, key] { onEnd(key); }));
  if (playing.channel != 0)
    _playing[key] = std::move(playing);
  else
    Debug::warn("SoundManager::play - reached maximum number of sound channels: " + key);
}

// Between the end of a sound and this call another may have taken its place.
void SoundManager::onEnd(const std::string& key) {
  const auto playing = _playing.find(key);
  if (playing != _playing.end() && !Run::device().sound().isPlaying(playing->second.channel))
    _playing.erase(playing);
}

void SoundManager::startSoundsPreloading() {
  for (const auto name : ResourcesConfig::soundsForPreloading()) {
    auto& recording = self()._recordings[fileOf(COLLECTION_SOUNDS, name)];
    if (recording.state == State::UNKNOWN) self().load(COLLECTION_SOUNDS, name, recording);
  }
}

void SoundManager::load(std::string_view collection, std::string_view name, Recording& recording) {
  recording.state = State::LOADING;
  auto& device = Run::device();
  const auto address = std::string("app:/sounds/").append(collection).append("/").append(name) + ".mp3";
  device.worker().run(
      [files = device.files(), &player = device.sound(), address, isMusic = collection == COLLECTION_MUSIC] {
        auto bytes = files.load(address);
        if (!bytes) return std::shared_ptr<Sound>();
        return isMusic ? player.openMusic(std::move(*bytes)) : player.decode(*bytes);
      },
      alive([this, file = fileOf(collection, name)](std::shared_ptr<Sound> sound) {
        onLoaded(file, std::move(sound));
      }));
}

void SoundManager::onLoaded(const std::string& file, std::shared_ptr<Sound> sound) {
  auto& recording = _recordings[file];
  recording.state = sound ? State::READY : State::MISSING;
  recording.sound = std::move(sound);

  const auto loop = std::exchange(recording.waitingLoop, std::nullopt);
  if (recording.state == State::MISSING) return Debug::warn("SoundManager: there is no sound " + file);
  if (!loop) return;
  const auto bar = file.find('|');
  start(file.substr(0, bar), file.substr(bar + 1), {.loop = *loop, .restart = false});
}

void SoundManager::stop(std::string_view collection, std::string_view name, std::string_view instance) {
  auto& manager = self();
  if (instance.empty() || instance == name) manager._recordings[fileOf(collection, name)].waitingLoop.reset();
  manager.stopKey(keyOf(collection, name, instance));
}

void SoundManager::stopKey(const std::string& key) {
  const auto stopOne = [this](const std::string& one) {
    if (const auto playing = _playing.extract(one)) Run::device().sound().stop(playing.mapped().channel);
  };
  stopOne(key);
  if (!isParallel(key)) return;
  for (int copy = 2; copy <= MAX_COPIES; ++copy)
    stopOne(key + std::to_string(copy));
}

void SoundManager::stopAll(std::string_view collection) {
  auto& manager = self();
  for (auto& [file, recording] : manager._recordings)
    recording.waitingLoop.reset();
  std::erase_if(manager._playing, [&](const auto& entry) {
    const Playing& playing = entry.second;
    if (!collection.empty() && playing.collection != collection) return false;
    Run::device().sound().stop(playing.channel);
    return true;
  });
}

void SoundManager::changeCollectionVolumeLevel(std::string_view collection, double volume) {
  auto& manager = self();
  manager._collections.insert_or_assign(std::string(collection), std::clamp(volume, 0.0, 1.0));
  manager.applyVolumes();
}

double SoundManager::volumeLevel() {
  return self()._volume;
}

void SoundManager::setVolumeLevel(double volume) {
  auto& manager = self();
  manager._volume = std::clamp(volume, 0.0, 1.0);
  manager.applyVolumes();
}

double SoundManager::volumeOf(const Playing& playing) const {
  const auto found = _collections.find(playing.collection);
  return _isSuspended ? 0 : _volume * playing.volume * (found == _collections.end() ? 1 : found->second);
}

void SoundManager::applyVolumes() {
  for (const auto& [key, playing] : _playing)
    Run::device().sound().setVolume(playing.channel, volumeOf(playing));
}

}  // namespace ravelo
