#include "platform/sound/MixerPlayer.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

namespace ravelo {

namespace {

constexpr int RATE = 44100;
constexpr int OUTPUTS = 2;
constexpr int BYTES_PER_SECOND = RATE * OUTPUTS * static_cast<int>(sizeof(Sint16));

class MixerSound : public Sound {
 public:
  explicit MixerSound(Mix_Chunk* chunk) : _chunk(chunk) {}
  ~MixerSound() override { Mix_FreeChunk(_chunk); }
  double seconds() const override { return static_cast<double>(_chunk->alen) / BYTES_PER_SECOND; }
  Mix_Chunk* chunk() const { return _chunk; }

 private:
  Mix_Chunk* _chunk;
};

class MixerMusic : public Sound {
 public:
  explicit MixerMusic(std::string file) : _file(std::move(file)) {
    SDL_RWops* bytes = SDL_RWFromConstMem(_file.data(), static_cast<int>(_file.size()));
    if (bytes) _music = Mix_LoadMUS_RW(bytes, 1);
  }
  ~MixerMusic() override { Mix_FreeMusic(_music); }
  MixerMusic(const MixerMusic&) = delete;
  MixerMusic& operator=(const MixerMusic&) = delete;

  double seconds() const override { return std::max(Mix_MusicDuration(_music), 0.0); }
  Mix_Music* music() const { return _music; }  // none if the file is no sound

 private:
  const std::string _file;  // read while it plays
  Mix_Music* _music = nullptr;
};

// A big cascade is louder than the device can play. So sounds are mixed at half their volume, and the limiter
// makes them as loud as other games for phones: -18 LUFS over an evening.
constexpr int MIXED_VOLUME = MIX_MAX_VOLUME / 2;
constexpr float LOUDER = 2 * 1.65F;

void polish(void* mix, Uint8* bytes, int length) {
  const std::span samples(reinterpret_cast<Sint16*>(bytes),
                          static_cast<std::size_t>(length) / sizeof(Sint16));
  auto& [declicker, limiter] = *static_cast<MixerPlayer::Mix*>(mix);
  declicker.process(samples);
  limiter.process(samples);
}

int mixerVolume(double volume) {
  return static_cast<int>(std::lround(std::clamp(volume, 0.0, 1.0) * MIXED_VOLUME));
}

}  // namespace

std::unique_ptr<MixerPlayer> MixerPlayer::open(Notices& notices) {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
  if (Mix_OpenAudioDevice(RATE, AUDIO_S16SYS, OUTPUTS, 1024, nullptr, 0) != 0) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return nullptr;
  }
  Mix_Init(MIX_INIT_MP3);
  Mix_AllocateChannels(CHANNELS);
  std::unique_ptr<MixerPlayer> player(new MixerPlayer(notices));
  Mix_SetPostMix(polish, &player->_mix);
  return player;
}

MixerPlayer::MixerPlayer(Notices& notices) : _notices(notices), _mix{.limiter = Limiter(LOUDER)} {}

MixerPlayer::~MixerPlayer() {
  Mix_SetPostMix(nullptr, nullptr);  // the mixer would keep it, and use it as soon as it opens again
  Mix_HaltMusic();
  Mix_HaltChannel(-1);
  _playing.fill({});
  Mix_CloseAudio();
  Mix_Quit();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

std::shared_ptr<Sound> MixerPlayer::decode(std::string_view bytes) {
  SDL_RWops* file = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  Mix_Chunk* chunk = file ? Mix_LoadWAV_RW(file, 1) : nullptr;
  return chunk ? std::make_shared<MixerSound>(chunk) : nullptr;
}

std::shared_ptr<Sound> MixerPlayer::openMusic(std::string file) {
  const auto opened = std::make_shared<MixerMusic>(std::move(file));
  return opened->music() ? opened : nullptr;
}

// -1 when all channels are busy. One whose end has not been told yet is still taken.
int MixerPlayer::placeFor(const Sound& sound) {
  if (dynamic_cast<const MixerMusic*>(&sound)) {
    _mix.declicker.expectJump();
    Mix_HaltMusic();
    end(MUSIC);
    return MUSIC;
  }
  const auto free = std::find_if(_playing.begin(), _playing.begin() + CHANNELS,
                                 [](const Playing& playing) { return playing.channel == 0; });
  return free == _playing.begin() + CHANNELS ? -1 : static_cast<int>(free - _playing.begin());
}

SoundPlayer::Channel MixerPlayer::play(const std::shared_ptr<Sound>& sound, int repeats, double volume,
                                       Callback onEnd) {
  const int place = sound ? placeFor(*sound) : -1;
  if (place < 0) return 0;
  const int more = repeats == ENDLESS ? -1 : std::max(repeats, 0);
  bool isStarted = false;
  if (const auto* music = dynamic_cast<const MixerMusic*>(sound.get())) {
    Mix_VolumeMusic(mixerVolume(volume));
    _mix.declicker.expectJump();  // what repeats begins in its own echo
    isStarted = Mix_PlayMusic(music->music(), more < 0 ? -1 : more + 1) == 0;  // how often in all
  } else if (const auto* effect = dynamic_cast<const MixerSound*>(sound.get())) {
    Mix_Volume(place, mixerVolume(volume));
    isStarted = Mix_PlayChannel(place, effect->chunk(), more) >= 0;
  }
  if (!isStarted) return 0;
  _playing[place] = {++_last, sound, std::move(onEnd)};
  return _last;
}

int MixerPlayer::find(Channel channel) const {
  const auto found = std::find_if(_playing.begin(), _playing.end(),
                                  [channel](const Playing& playing) { return playing.channel == channel; });
  return channel == 0 || found == _playing.end() ? -1 : static_cast<int>(found - _playing.begin());
}

void MixerPlayer::stop(Channel channel) {
  const int place = find(channel);
  if (place < 0) return;
  _mix.declicker.expectJump();
  place == MUSIC ? Mix_HaltMusic() : Mix_HaltChannel(place);
  const Playing stopped = std::exchange(_playing[place], {});
}

void MixerPlayer::setVolume(Channel channel, double volume) {
  const int place = find(channel);
  if (place < 0) return;
  _mix.declicker.expectJump();
  place == MUSIC ? Mix_VolumeMusic(mixerVolume(volume)) : Mix_Volume(place, mixerVolume(volume));
}

void MixerPlayer::end(int place) {
  Playing ended = std::exchange(_playing[place], {});
  if (ended.onEnd) _notices.post(std::move(ended.onEnd));
}

void MixerPlayer::update() {
  for (int place = 0; place <= MUSIC; ++place) {
    const bool isSounding = place == MUSIC ? Mix_PlayingMusic() : Mix_Playing(place);
    if (_playing[place].channel != 0 && !isSounding) end(place);
  }
}

}  // namespace ravelo
