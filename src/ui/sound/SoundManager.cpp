#include "ui/sound/SoundManager.h"

#include <algorithm>
#include <utility>

#include "base/MathUtils.h"
#include "base/Md5.h"
#include "engine/core/Run.h"
#include "engine/events/FwEventType.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/storage/CacheColtroller.h"
#include "engine/storage/DeviceCacheManager.h"
#include "platform/loop/Device.h"
#include "ui/resources/ResourcesConfig.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr std::string_view PARALLEL = "parallel";
constexpr int MAX_COPIES = 32;
constexpr double COPY_VOLUME = 0.63;  // 4 dB less: many at once are a crowd, not a roar

std::string soundsLocale() {
  return Settings::LANGUAGE() == "ru" ? "ru" : "en";
}
// "sounds_sound|click", and "voice_sound|en/hello": each language has its own.
std::string fileOf(std::string_view collection, std::string_view name) {
  auto file = std::string(collection).append("|");
  if (collection == SoundManager::COLLECTION_VOICE) file += soundsLocale() + "/";
  return file.append(name);
}
std::string_view collectionOf(std::string_view file) {
  return file.substr(0, file.find('|'));
}
// Some names that the game plays have no sound on purpose.
bool isMade(std::string file) {
  std::ranges::replace(file, '|', '/');
  return ResourcesConfig::sounds().contains(file);
}
std::string keyOf(std::string_view collection, std::string_view name, std::string_view instance) {
  return std::string(collection)
      .append("|")
      .append(name)
      .append("|")
      .append(instance.empty() ? name : instance);
}
bool isParallel(std::string_view instance) {
  return instance.find(PARALLEL) != instance.npos;
}

int delayOf(double min, double max) {
  min = std::max(min, 0.0);
  max = std::max(max, min);
  return min == max ? static_cast<int>(min) : MathUtils::rand(min, max);
}

// Where the files are.

constexpr int AT_ONCE = 3;
constexpr std::int64_t BEING_WRITTEN = 5000;  // milliseconds: a younger file may not be whole yet

std::string soundsDownloadUrl() {
  const auto other = Settings::getSetting("SOUNDS_SERVER", false).toText();
  const auto server = Settings::MOBILE() ? "" : Urls::STATIC_SERVER_SRC();
  return !other.empty() ? other : server.empty() ? "app:/sounds/" : server + "sounds/";
}

std::string addressOf(std::string_view file) {
  const auto collection = collectionOf(file);
  auto address =
      soundsDownloadUrl().append(collection).append("/").append(file.substr(collection.size() + 1)) + ".mp3";
  if (isWebAddress(address))
    address += "?_v=" + Settings::VERSION_SRC() + "&_sv=" + Settings::VERSION_SOUND();
  return address;
}

// Its name in the device's cache.
std::string digestOf(std::string file) {
  std::ranges::replace(file, '/', '_');
  return md5(file + ".mp3");
}

std::optional<std::string> readKept(const std::string& file) {
  const auto digest = digestOf(file);
  auto content = DeviceCacheManager::readFilePACKS(digest);
  if (content || !isWebAddress(addressOf(file))) return content;
  return DeviceCacheManager::readFileSRC(digest, BEING_WRITTEN);
}

}  // namespace

SoundManager& SoundManager::getInstance() {
  return Run::get<SoundManager>();
}

SoundManager::SoundManager()
    : _queue(Run::device().files(), Run::device().worker(), Run::device().http(), AT_ONCE,
             [this](const std::string& file, const std::optional<std::string>& content) {
               content ? decode(file, *content, false) : onLoaded(file, nullptr);
             }),
      _isSuspended(!Run::device().isActive()) {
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
  if (options.minDelay <= 0 && options.maxDelay <= 0) return getInstance().start(collection, name, options);

  const auto playLater = [collection = std::string(collection), name = std::string(name),
                          instance = std::string(options.instance), options] {
    auto later = options;
    later.instance = instance;
    getInstance().start(collection, name, later);
  };
  Run::device().timers().callAfter(delayOf(options.minDelay, options.maxDelay),
                                   getInstance().alive(playLater));
}

void SoundManager::playLooped(std::string_view collection, std::string_view name, double seconds,
                              std::string_view instance, bool restart) {
  play(collection, name, {.instance = instance, .loop = ENDLESS, .restart = restart});
  const auto stopIt = [collection = std::string(collection), name = std::string(name),
                       instance = std::string(instance)] { stop(collection, name, instance); };
  Run::device().timers().callAfter(static_cast<std::int64_t>(seconds * 1000), getInstance().alive(stopIt));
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

  if (collection == COLLECTION_VOICE && _soundsLocale != soundsLocale()) relocalizeSounds();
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
      if (_playing.contains(key) || startOn(key, {volume}, recording.sound, options.loop)) return;
      Debug::warn("SoundManager::play - reached maximum number of sound channels: " +
                  std::string(collection).append(" ").append(name).append(" ") + key);
  }
}

// Unless all channels are busy.
bool SoundManager::startOn(const std::string& key, Playing playing, const std::shared_ptr<Sound>& sound,
                           int loop) {
  playing.channel =
      Run::device().sound().play(sound, loop, volumeOf(key, playing), alive([this, key] { onEnd(key); }));
  if (playing.channel != 0) _playing[key] = playing;
  return playing.channel != 0;
}

// Between the end of a sound and this call another may have taken its place.
void SoundManager::onEnd(const std::string& key) {
  const auto playing = _playing.find(key);
  if (playing != _playing.end() && !Run::device().sound().isPlaying(playing->second.channel))
    _playing.erase(playing);
}

void SoundManager::startSoundsPreloading() {
  for (const auto sound : ResourcesConfig::sounds()) {
    if (!sound.starts_with(COLLECTION_SOUNDS)) continue;
    const auto name = sound.substr(COLLECTION_SOUNDS.size() + 1);
    auto& recording = getInstance()._recordings[fileOf(COLLECTION_SOUNDS, name)];
    if (recording.state == State::UNKNOWN) getInstance().load(COLLECTION_SOUNDS, name, recording);
  }
}

void SoundManager::loadSound(std::string_view uri, std::string_view collection) {
  const auto path = uri.substr(0, uri.find('?'));
  const auto file = path.substr(path.rfind('/') + 1), name = file.substr(0, file.rfind('.'));
  const auto fail = [&uri](const char* problem) {
    Debug::error(std::string("SoundManager::loadSound - ").append(problem).append(uri));
  };
  if (name.size() == file.size()) return fail("Wrong file name ");
  if (name.empty()) return fail("Wrong file name (empty) ");
  auto& recording = getInstance()._recordings[fileOf(collection, name)];
  if (recording.state != State::UNKNOWN) return;
  recording.state = State::LOADING;
  const bool isWhole = uri.find(":/") != uri.npos;
  auto address = (isWhole ? "" : Urls::STATIC_SERVER_SRC() + "sources/Sounds/").append(uri);
  if (isWebAddress(address))
    address += (path == uri ? "?v=" : "&v=") + Settings::VERSION_SRC() + "&network=" + Settings::NETWORK() +
               "&lang=" + Settings::LANGUAGE();
  getInstance().fetch(fileOf(collection, name), std::move(address));
}

void SoundManager::load(std::string_view collection, std::string_view name, Recording& recording) {
  recording.state = State::LOADING;
  const auto file = fileOf(collection, name);
  if (auto kept = readKept(file)) return decode(file, std::move(*kept), true);
  fetch(file, addressOf(file));
}

void SoundManager::fetch(const std::string& file, std::string address) {
  _queue.append(file, std::move(address));
  _queue.start();
}

void SoundManager::decode(const std::string& file, std::string content, bool isKept) {
  const auto bytes = std::make_shared<const std::string>(std::move(content));
  auto& device = Run::device();
  device.worker().run(
      [&player = device.sound(), bytes, isMusic = file.starts_with(COLLECTION_MUSIC)] {
        return isMusic ? player.openMusic(*bytes) : player.decode(*bytes);
      },
      alive([this, file, bytes, isKept](std::shared_ptr<Sound> sound) {
        if (!sound && isKept) return fetch(file, addressOf(file));  // it was damaged
        if (sound && !isKept && isWebAddress(addressOf(file)))
          DeviceCacheManager::saveFileSRC(digestOf(file), *bytes, true);
        onLoaded(file, std::move(sound));
      }));
}

void SoundManager::relocalizeSounds() {
  auto& manager = getInstance();
  manager._soundsLocale = soundsLocale();
  const auto present = fileOf(COLLECTION_VOICE, "");
  const auto removed = std::erase_if(manager._recordings, [&present](const auto& entry) {
    const auto& [file, recording] = entry;
    return file.starts_with(COLLECTION_VOICE) && !file.starts_with(present) &&
           recording.state != State::LOADING;
  });
  if (removed > 0) CacheColtroller::getInstance().doForcedClean();
}

void SoundManager::onLoaded(const std::string& file, std::shared_ptr<Sound> sound) {
  auto& recording = _recordings[file];
  recording.state = sound ? State::READY : State::UNKNOWN;
  recording.sound = std::move(sound);

  const auto loop = std::exchange(recording.waitingLoop, std::nullopt);
  if (!recording.sound && !std::exchange(recording.hasFailed, true) && isMade(file))
    Debug::warn("SoundManager: there is no sound " + file);
  const bool isThere = recording.sound != nullptr;
  const std::string collection(collectionOf(file)), name = file.substr(file.find_last_of("|/") + 1);
  if (isThere && loop) start(collection, name, {.loop = *loop, .restart = false});
  dispatchEventWith(isThere ? FwEventType::SOUND_LOADING_COMPLETE : FwEventType::SOUND_LOADING_ERROR,
                    Value::map({{"collection", collection}, {"name", name}}));
}

void SoundManager::removeSound(std::string_view collection, std::string_view name) {
  getInstance()._recordings.erase(fileOf(collection, name));
}

void SoundManager::removeCollection(std::string_view collection) {
  getInstance().stopPlaying(collection);
  std::erase_if(getInstance()._recordings,
                [collection](const auto& entry) { return collectionOf(entry.first) == collection; });
}

void SoundManager::stop(std::string_view collection, std::string_view name, std::string_view instance) {
  auto& manager = getInstance();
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
  auto& manager = getInstance();
  for (auto& [file, recording] : manager._recordings)
    recording.waitingLoop.reset();
  manager.stopPlaying(collection);
}

void SoundManager::stopPlaying(std::string_view collection) {
  std::erase_if(_playing, [collection](const auto& entry) {
    if (!collection.empty() && collectionOf(entry.first) != collection) return false;
    Run::device().sound().stop(entry.second.channel);
    return true;
  });
}

void SoundManager::changeCollectionVolumeLevel(std::string_view collection, double volume) {
  auto& manager = getInstance();
  manager._volumes.insert_or_assign(std::string(collection), std::clamp(volume, 0.0, 1.0));
  manager.applyVolumes();
}

void SoundManager::changeSoundVolumeLevel(std::string_view collection, std::string_view name, double volume) {
  changeCollectionVolumeLevel(std::string(collection).append("|").append(name), volume);
}

double SoundManager::volumeLevel() {
  return getInstance()._volume;
}

void SoundManager::setVolumeLevel(double volume) {
  auto& manager = getInstance();
  manager._volume = std::clamp(volume, 0.0, 1.0);
  manager.applyVolumes();
}

double SoundManager::volumeOf(const std::string& key, const Playing& playing) const {
  double volume = _isSuspended ? 0 : _volume * playing.volume;
  for (const auto end : {key.find('|'), key.rfind('|')})
    if (const auto found = _volumes.find(key.substr(0, end)); found != _volumes.end())
      volume *= found->second;
  return volume;
}

void SoundManager::applyVolumes() {
  for (const auto& [key, playing] : _playing)
    Run::device().sound().setVolume(playing.channel, volumeOf(key, playing));
}

}  // namespace ravelo
