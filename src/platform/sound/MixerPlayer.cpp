#include "platform/sound/MixerPlayer.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>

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

int mixerVolume(double volume) {
  return static_cast<int>(std::lround(std::clamp(volume, 0.0, 1.0) * MIX_MAX_VOLUME));
}

}  // namespace

std::unique_ptr<MixerPlayer> MixerPlayer::open(Notices& notices) {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
  if (Mix_OpenAudioDevice(RATE, AUDIO_S16SYS, OUTPUTS, 1024, nullptr, 0) != 0) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return nullptr;
  }
  Mix_Init(MIX_INIT_MP3 | MIX_INIT_OGG);
  Mix_AllocateChannels(CHANNELS);
  return std::unique_ptr<MixerPlayer>(new MixerPlayer(notices));
}

MixerPlayer::~MixerPlayer() {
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

SoundPlayer::Channel MixerPlayer::play(const std::shared_ptr<Sound>& sound, int repeats, double volume,
                                       Callback onEnd) {
  const auto* mixerSound = dynamic_cast<const MixerSound*>(sound.get());
  // A channel whose end has not been told yet is still taken.
  const auto free = std::find_if(_playing.begin(), _playing.end(),
                                 [](const Playing& playing) { return playing.channel == 0; });
  if (!mixerSound || free == _playing.end()) return 0;

  const int place = static_cast<int>(free - _playing.begin());
  Mix_Volume(place, mixerVolume(volume));
  if (Mix_PlayChannel(place, mixerSound->chunk(), repeats == ENDLESS ? -1 : std::max(repeats, 0)) < 0)
    return 0;
  *free = {++_last, sound, std::move(onEnd)};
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
  Mix_HaltChannel(place);
  const Playing stopped = std::exchange(_playing[place], {});
}

void MixerPlayer::setVolume(Channel channel, double volume) {
  if (const int place = find(channel); place >= 0) Mix_Volume(place, mixerVolume(volume));
}

void MixerPlayer::update() {
  for (int place = 0; place < CHANNELS; ++place) {
    if (_playing[place].channel == 0 || Mix_Playing(place)) continue;
    Playing ended = std::exchange(_playing[place], {});
    if (ended.onEnd) _notices.post(std::move(ended.onEnd));
  }
}

}  // namespace ravelo
