#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace ravelo {

// A decoded sound serves any number of channels at once; music only one.
class Sound {
 public:
  virtual ~Sound() = default;
  virtual double seconds() const = 0;
};

// Plays sounds on channels. A missing device is silent, never an error: sounds still take their time and
// then end.
class SoundPlayer {
 public:
  using Channel = std::uint64_t;  // 0 is none; a number is never used twice
  using Callback = std::function<void()>;

  static constexpr int ENDLESS = 2147483647;

  virtual ~SoundPlayer() = default;

  // Decodes a whole file (mp3, wav), none if it is no sound. Any thread may do it.
  virtual std::shared_ptr<Sound> decode(std::string_view bytes) = 0;
  // For long pieces: the file is decoded while it plays. One piece plays at a time; the next ends it.
  virtual std::shared_ptr<Sound> openMusic(std::string file) = 0;

  // `repeats` more times after the first, ENDLESS without end. None when all channels are busy or there is
  // no sound. `onEnd` comes between two frames when the sound ends or other music ends it, not after `stop`.
  virtual Channel play(const std::shared_ptr<Sound>& sound, int repeats = 0, double volume = 1,
                       Callback onEnd = {}) = 0;
  virtual void stop(Channel channel) = 0;
  virtual void setVolume(Channel channel, double volume) = 0;  // 0 to 1; at 0 the sound runs on
  virtual bool isPlaying(Channel channel) const = 0;

  // Once a turn: looks which sounds have ended.
  virtual void update() = 0;
};

}  // namespace ravelo
