#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>

#include "platform/loop/Notices.h"
#include "platform/sound/Declicker.h"
#include "platform/sound/Limiter.h"
#include "platform/sound/SoundPlayer.h"

namespace ravelo {

// Sound through SDL_mixer, which has many channels for sounds and one of another kind for music.
class MixerPlayer : public SoundPlayer {
 public:
  // None if the device has no sound. Only one may be open at a time.
  static std::unique_ptr<MixerPlayer> open(Notices& notices);
  ~MixerPlayer() override;
  MixerPlayer(const MixerPlayer&) = delete;
  MixerPlayer& operator=(const MixerPlayer&) = delete;

  std::shared_ptr<Sound> decode(std::string_view bytes) override;
  std::shared_ptr<Sound> openMusic(std::string file) override;
  Channel play(const std::shared_ptr<Sound>& sound, int repeats = 0, double volume = 1,
               Callback onEnd = {}) override;
  void stop(Channel channel) override;
  void setVolume(Channel channel, double volume) override;
  bool isPlaying(Channel channel) const override { return find(channel) >= 0; }
  void update() override;

  // What the sum of all sounds goes through, on the mixer's own thread.
  struct Mix {
    Declicker declicker = {};
    Limiter limiter;
  };

 private:
  static constexpr int CHANNELS = 64;
  static constexpr int MUSIC = CHANNELS;  // its place among those that play

  struct Playing {
    Channel channel = 0;  // 0: free
    std::shared_ptr<Sound> sound;
    Callback onEnd;
  };

  explicit MixerPlayer(Notices& notices);
  int find(Channel channel) const;  // its place, -1 if it has ended
  int placeFor(const Sound& sound);
  void end(int place);

  Notices& _notices;
  Mix _mix;
  std::array<Playing, CHANNELS + 1> _playing;
  Channel _last = 0;
};

}  // namespace ravelo
