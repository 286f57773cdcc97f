#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/loop/Notices.h"
#include "platform/sound/SoundPlayer.h"
#include "platform/time/Clock.h"

namespace ravelo {

// For devices without sound and for tests: plays nothing, but takes as long as the sound would.
class SilentPlayer : public SoundPlayer {
 public:
  SilentPlayer(const Clock& clock, Notices& notices) : _clock(clock), _notices(notices) {}

  std::shared_ptr<Sound> decode(std::string_view bytes) override;
  std::shared_ptr<Sound> openMusic(std::string file) override { return decode(file); }
  Channel play(const std::shared_ptr<Sound>& sound, int repeats = 0, double volume = 1,
               Callback onEnd = {}) override;
  void stop(Channel channel) override;
  void setVolume(Channel, double) override {}
  bool isPlaying(Channel channel) const override { return _playing.contains(channel); }
  void update() override;

 private:
  struct Playing {
    std::int64_t end;  // microseconds of the clock
    bool isEndless;
    Callback onEnd;
  };

  const Clock& _clock;
  Notices& _notices;
  std::map<Channel, Playing> _playing;
  Channel _last = 0;
};

// How long an mp3 or wav file plays, in seconds; 0 if it is neither.
double soundLength(std::string_view file);

}  // namespace ravelo
